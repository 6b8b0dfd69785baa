"""Stands in for the shops' platform. Arguments: the FTP server's root, port, user and password.

Its one site is "demo", with the password "tienda-s3cret". Its orders are the elements of "orders.xml". It notes
each request, and leaves what the last archive held in "received": a line for each file, section and record.
The operations are the codes of the requests.
"""

import pathlib
import sys
import zipfile
from xml.etree import ElementTree
from xml.sax.saxutils import quoteattr

from stand_in import HOST, HttpStandIn, note

ROOT, PORT, USER, PASSWORD = sys.argv[1:]


def refusal(code, message=""):
    return f'<task status="0"><error code="{code}" msg={quoteattr(message)}/></task>'


def hosts(task):
    return (f'<task id="7" status="1"><host protocol="http" address="elsewhere" id="1"/><host protocol="FTP" '
            f'address="{HOST}" id="2" userid="{USER}" pw="{PASSWORD}" port="{PORT}"/></task>')


def line_of(element):
    attributes = "".join(f" {name}={value}" for name, value in element.items())
    return element.tag + attributes + (":" + element.text if element.text else "")


def announcement(task):
    told = task.find("file").attrib
    file = pathlib.Path(ROOT, told["name"])
    if told["hostid"] != "2" or not file.exists() or file.stat().st_size != int(told["size"]):
        return refusal(11)
    with zipfile.ZipFile(file) as archive:
        if archive.testzip() or any((one.create_version, one.extract_version) != (20, 20) for one in archive.infolist()):
            return refusal(11)
        lines = [" ".join(["files"] + archive.namelist())]
        for section in ElementTree.fromstring(archive.read("data.xml")):
            lines.append(line_of(section))
            lines += ["|".join(line_of(element) for element in record.iter()) for record in section]
    pathlib.Path("received").write_text("\n".join(lines), "utf-8")
    return '<task id="8" status="1"/>'


def orders(task):
    period = task.find("filter").attrib
    file = pathlib.Path("orders.xml")
    taken = ElementTree.fromstring("<all>" + (file.read_text("utf-8") if file.exists() else "") + "</all>")
    wanted = [order for order in taken if period["datebegin"] <= order.get("orderdate") < period.get("dateend", "9")]
    return "<task><orders>" + "".join(ElementTree.tostring(order, "unicode") for order in wanted) + "</orders></task>"


class Platform(HttpStandIn):
    def operation(self, body):
        task = ElementTree.fromstring(body).find("task")
        note(" ".join([task.get("code")] + [value for child in task for value in child.attrib.values()]))
        return task.get("code")

    def answer(self, body):
        task = ElementTree.fromstring(body).find("task")
        if not self.path.endswith("/XMLInterface.asp") or task.get("sitename") != "demo":
            answer = refusal(4)
        elif task.get("sitepw") != "tienda-s3cret":
            answer = refusal(99, "Wrong password " + task.get("sitepw"))
        else:
            answer = {"1": hosts, "100": announcement, "200": orders}[task.get("code")](task)
        return f"<response>{answer}</response>".encode()


Platform.run()
