"""A line between the game and its host, which is bad as it was told: line.py PORT cut|nonsense|silent|slow|bytewise

Prints its own port. A signal (SIGUSR1) mends it for whoever connects from then on."""

import asyncio
import os
import signal
import sys

port, fault = int(sys.argv[1]), sys.argv[2]


def mend():
    global fault
    fault = "none"


async def carry(source, target):
    size, pause = {"slow": (65536, 0.3), "bytewise": (1, 0)}.get(fault, (65536, 0))
    try:
        while data := await source.read(size):
            await asyncio.sleep(pause)
            target.write(data)
            await target.drain()
    except ConnectionError:
        pass
    target.close()


async def connect(reader, writer):
    if fault == "nonsense":
        writer.write(os.urandom(4096))
        writer.close()
    elif fault == "cut":
        writer.close()
    elif fault == "silent":
        await reader.read()
        writer.close()
    else:
        host_reader, host_writer = await asyncio.open_connection("127.0.0.1", port)
        await asyncio.gather(carry(reader, host_writer), carry(host_reader, writer))


async def main():
    server = await asyncio.start_server(connect, "127.0.0.1", 0)
    asyncio.get_running_loop().add_signal_handler(signal.SIGUSR1, mend)
    print(server.sockets[0].getsockname()[1], flush=True)
    await server.serve_forever()


asyncio.run(main())
