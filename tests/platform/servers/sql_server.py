"""As much of a SQL Server as its driver needs: it lets anybody log in, says that its code page is 1252, and
answers each statement with the number 7, in 100,000 rows when the statement holds the word "many".

It prints its port on 127.0.0.1, serves one client at a time, and ends when its input does."""

import contextlib
import socket
import struct
import sys
import threading

PRELOGIN, LOGIN, ATTENTION = 0x12, 0x10, 0x06
LAST_PACKET = 1
PACKET_SIZE = 4000


def messages(stream):
    message = b""
    while len(header := stream.read(8)) == 8:
        kind, status, length = struct.unpack(">BBH", header[:4])
        message += stream.read(length - 8)
        if status & LAST_PACKET:
            yield kind, message
            message = b""


def send(client, message):
    for start in range(0, len(message), PACKET_SIZE):
        piece = message[start : start + PACKET_SIZE]
        is_last = start + PACKET_SIZE >= len(message)
        client.sendall(struct.pack(">BBHHBB", 4, is_last, len(piece) + 8, 51, 1, 0) + piece)


def token(kind, content):
    return struct.pack("<BH", kind, len(content)) + content


def name(text):
    return bytes([len(text)]) + text.encode("utf-16-le")


def done(status=0, rows=0):
    return struct.pack("<BHHQ", 0xFD, status, 0, rows)


def answer(kind, message):
    version = bytes([15, 0, 0, 0])
    if kind == PRELOGIN:
        no_encryption = b"\x02"
        return struct.pack(">BHHBHHB", 0, 11, 6, 1, 17, 1, 0xFF) + version + b"\0\0" + no_encryption
    if kind == LOGIN:
        collation = token(0xE3, bytes.fromhex("07 05 0904d00034 00"))
        welcome = token(0xAD, bytes.fromhex("01 74000004") + name("Microsoft SQL Server") + version)
        return collation + welcome + done()
    if kind == ATTENTION:
        return done(status=0x20)
    rows = 100_000 if "many".encode("utf-16-le") in message else 1
    integer_column = struct.pack("<BHIHB", 0x81, 1, 0, 0, 0x38) + name("number")
    return integer_column + struct.pack("<Bi", 0xD1, 7) * rows + done(0x10, rows)


def serve(server):
    while True:
        with server.accept()[0] as client, contextlib.suppress(ConnectionError):
            for kind, message in messages(client.makefile("rb")):
                send(client, answer(kind, message))


listener = socket.create_server(("127.0.0.1", 0))
threading.Thread(target=serve, args=[listener], daemon=True).start()
print(listener.getsockname()[1], flush=True)
sys.stdin.read()
