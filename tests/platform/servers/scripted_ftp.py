"""An FTP server or proxy that agrees to everything, and notes each command whole. It is passive only.

An operation is a command, "HELLO" (the greeting), "DATA" (the file's bytes) or "END" (the reply after them).
Its faults are "silent" and "endless"; any other text is sent as the reply.
"""

import socket
import socketserver

from stand_in import HOST, fault_of, note, repeat, serve, stay_silent

REPLIES = {"HELLO": "220 Hello", "USER": "331 Password", "PASS": "230 In", "PWD": '257 "/"', "CWD": "250 There",
           "STOR": "150 Send", "END": "226 Stored", "QUIT": "221 Bye"}


class Dialogue(socketserver.StreamRequestHandler):
    def reply(self, operation, usual=None):
        fault = fault_of(operation)
        if fault == "silent":
            stay_silent()
        elif fault == "endless":
            repeat(self.wfile.write, b"220-and more\r\n", 0.001)
        self.wfile.write((fault or usual or REPLIES.get(operation, "200 Fine")).encode() + b"\r\n")

    def handle(self):
        self.reply("HELLO")
        with socket.create_server((HOST, 0)) as data:
            for line in self.rfile:
                note(line.decode().strip())
                command = line.decode().split()[0]
                address = "227 Passive (127,0,0,1,%d,%d)" % divmod(data.getsockname()[1], 256)
                self.reply(command, address if command == "PASV" else None)
                if command == "STOR":
                    self.receive(data)

    def receive(self, data):
        with data.accept()[0] as link:
            if fault_of("DATA") == "silent":
                stay_silent()
            while link.recv(1 << 20):
                pass
        self.reply("END")


server = socketserver.ThreadingTCPServer((HOST, 0), Dialogue)
serve(server.server_address[1], server.serve_forever)
