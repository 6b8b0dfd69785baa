"""What the servers of the tests share. TestServers.h starts them, each in a folder of its own."""

import http.server
import os
import pathlib
import sys
import threading
import time

HOST = "127.0.0.1"
LONGEST_FAULT = 30  # seconds


def note(line):
    """For PythonServer::notes."""
    with open("notes", "a", encoding="utf-8") as notes:
        print(line, file=notes)


def fault_of(operation):
    """What PythonServer::misbehave has asked for; empty when nothing."""
    file = pathlib.Path("fault-" + operation)
    return file.read_text("utf-8") if file.exists() else ""


def stay_silent():
    time.sleep(LONGEST_FAULT)


def repeat(write, piece, pause=0):
    end = time.monotonic() + LONGEST_FAULT
    while time.monotonic() < end:
        write(piece)
        time.sleep(pause)


def serve(port, work=lambda: None, finish=lambda: None):
    """Tells the test the port, and does `work` until the test closes our input or dies."""
    threading.Thread(target=work, daemon=True).start()
    print(port, flush=True)
    sys.stdin.read()
    finish()
    os._exit(0)


class HttpStandIn(http.server.BaseHTTPRequestHandler):
    """Answers POST. A stand-in gives `operation` and `answer`, and calls `run`.

    The faults of an operation: "500", "redirect", "silent", "cut" (half the answer), "endless" and "drip"
    (endless, but slowly). Any other text is sent as the answer.
    """

    def operation(self, body):
        return "POST"

    def answer(self, body):
        return body

    def do_POST(self):
        body = self.rfile.read(int(self.headers["Content-Length"]))
        fault = fault_of(self.operation(body))
        if fault == "500":
            self.send_error(500)
        elif fault == "redirect":
            self.begin(307, {"Location": "/elsewhere", "Content-Length": 0})
        elif fault == "silent":
            stay_silent()
        elif fault == "endless":
            self.begin(200, {})
            repeat(self.wfile.write, b"<a>" * 10000)
        elif fault == "drip":
            self.begin(200, {})
            repeat(self.wfile.write, b" ", 0.02)
        else:
            answer = self.answer(body) if fault in ("", "cut") else fault.encode()
            self.begin(200, {"Content-Length": len(answer)})
            self.wfile.write(answer[: len(answer) // 2] if fault == "cut" else answer)

    def begin(self, status, headers):
        self.send_response(status)
        for name, value in headers.items():
            self.send_header(name, value)
        self.end_headers()

    @classmethod
    def run(cls):
        server = http.server.ThreadingHTTPServer((HOST, 0), cls)
        serve(server.server_port, server.serve_forever)


if __name__ == "__main__":
    HttpStandIn.run()  # an echo
