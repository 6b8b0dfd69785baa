"""FtpServer of TestServers.h. Arguments: user, password."""

import errno
import os
import sys

from pyftpdlib.authorizers import DummyAuthorizer
from pyftpdlib.filesystems import AbstractedFS
from pyftpdlib.handlers import DTPHandler, FTPHandler
from pyftpdlib.servers import FTPServer

from stand_in import HOST, fault_of, note, serve

SOUND_BYTES = 1 << 20


class Disk(AbstractedFS):
    def open(self, filename, mode):
        file = super().open(filename, mode)
        return SmallFile(file) if fault_of("STOR") == "full" else file


class SmallFile:
    def __init__(self, file):
        self.file = file

    def __getattr__(self, name):
        return getattr(self.file, name)

    def write(self, data):
        if self.file.tell() > SOUND_BYTES:
            raise OSError(errno.ENOSPC, os.strerror(errno.ENOSPC))
        return self.file.write(data)


class Data(DTPHandler):
    def __init__(self, *arguments):
        self.drops = fault_of("STOR") == "drop"
        super().__init__(*arguments)

    def handle_read_event(self):
        if self.drops and self.tot_bytes_received > SOUND_BYTES:
            self.cmd_channel.close()
        else:
            super().handle_read_event()


class Control(FTPHandler):
    abstracted_fs = Disk
    dtp_handler = Data
    auth_failed_timeout = 0
    authorizer = DummyAuthorizer()

    def pre_process_command(self, line, command, argument):
        note(command)
        super().pre_process_command(line, command, argument)


os.makedirs("files/in")
Control.authorizer.add_user(sys.argv[1], sys.argv[2], "files", perm="elrw")
server = FTPServer((HOST, 0), Control)
serve(server.address[1], server.serve_forever)
