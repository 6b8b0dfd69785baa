"""ProxyServer of TestServers.h. Arguments: user, password."""

import os
import pathlib
import socket
import subprocess
import sys
import time

from stand_in import HOST, serve


def free_port():
    with socket.create_server((HOST, 0)) as probe:
        return probe.getsockname()[1]


def start():
    """The proxy can't choose a port itself, and another test may take the one that we found."""
    log = pathlib.Path("log")
    for _ in range(5):
        port = free_port()
        log.write_text("")
        pathlib.Path("settings").write_text(
            f'Listen {HOST}\nPort {port}\nTimeout 30\nLogFile "{os.getcwd()}/log"\nLogLevel Info\n'
            f"BasicAuth {sys.argv[1]} {sys.argv[2]}\n")
        proxy = subprocess.Popen(["tinyproxy", "-d", "-c", "settings"], stdout=sys.stderr)
        end = time.monotonic() + 5
        while proxy.poll() is None and time.monotonic() < end:
            if "Accepting connections" in log.read_text():
                return port, proxy
            time.sleep(0.01)
        proxy.kill()
    sys.exit("The proxy won't start")


port, proxy = start()
serve(port, finish=lambda: (proxy.kill(), proxy.wait()))
