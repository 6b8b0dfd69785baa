"""Stands in for the service for online backups. Arguments: the FTP server's root, user and password.

Its one account is 77, with the password "cuenta-s3cret" and the keys "key-one" and "key-two". It registers only
a file that has arrived with the size and CRC that it is told, and notes each value of that request.
"""

import pathlib
import sys
import zlib
from xml.etree import ElementTree

from stand_in import HOST, HttpStandIn, note

ROOT, USER, PASSWORD = sys.argv[1:]
SOAP = "http://schemas.xmlsoap.org/soap/envelope/"
ACCOUNT = ["77", "cuenta-s3cret", "key-one", "key-two"]


def call_in(body):
    return ElementTree.fromstring(body).find(f"{{{SOAP}}}Body")[0]


def backup_init(values):
    return {"ErrorCode": 0, "VelCargo": "ticket &amp; 1", "ServerDir": "/in", "ServerUserId": USER,
            "ServerAddress": HOST, "ServerPassword": PASSWORD, "ServerProtocol": "FTP", "ServerPort": 1,
            "ServerID": 5, "AvailStorageSize": 1 << 40}


def backup_register(values):
    content = pathlib.Path(ROOT, "in", values["FileName"]).read_bytes()
    told = [values[name] for name in ("VelCargo", "ServerID", "FileSize", "FileCRC")]
    if told != ["ticket & 1", "5", str(len(content)), str(zlib.crc32(content))]:
        return {"ErrorCode": 20, "ErrorMsg": "Not what arrived"}
    for name, value in values.items():
        note(f"{name}={value}")
    return {"ErrorCode": 0}


class Service(HttpStandIn):
    def operation(self, body):
        return call_in(body).tag.split("}")[1]

    def answer(self, body):
        values = {element.tag: element.text or "" for element in call_in(body)}
        if self.path != "/BackupIntf.asp" or list(values.values())[:4] != ACCOUNT:
            answer = {"ErrorCode": 10, "ErrorMsg": "Unknown account " + values["AccountPassword"]}
        else:
            answer = {"BackupInit": backup_init, "BackupRegister": backup_register}[self.operation(body)](values)
        content = "".join(f"<{name}>{value}</{name}>" for name, value in answer.items())
        return f'<s:Envelope xmlns:s="{SOAP}"><s:Body><Result>{content}</Result></s:Body></s:Envelope>'.encode()


Service.run()
