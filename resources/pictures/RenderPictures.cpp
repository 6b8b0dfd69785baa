// Build tool: draws the pictures of table.txt as PNG files, each also at twice its size for dense screens,
// and lists them with the files of data/ in a resource collection for rcc.
//
// Usage: RenderPictures <folder of table.txt> <folder of the Breeze icons> <output folder>

#include <QDir>
#include <QGuiApplication>
#include <QImage>
#include <QPainter>
#include <QSvgRenderer>
#include <QTextStream>

#include <stdexcept>

namespace {

const QByteArray StrokeColour = "#232629";
const QMap<QString, QByteArray> Colours = {{"blue", "#1f6fb5"},  {"green", "#1e8449"},
                                           {"red", "#c9303f"},   {"orange", "#d9730d"},
                                           {"brown", "#8a5a2b"}, {"violet", "#7d3c98"}};

struct Drawing {
    QString icon;
    QString colour;
    QString badge;
};

[[noreturn]] void fail(const QString &reason)
{
    throw std::runtime_error(reason.toStdString());
}

QByteArray contentOf(const QString &fileName)
{
    QFile file(fileName);
    if (!file.open(QIODevice::ReadOnly))
        fail("cannot read " + fileName);
    return file.readAll();
}

Drawing parseDrawing(const QStringList &words)
{
    Drawing drawing{words.first(), {}, {}};
    for (const QString &word : words.mid(1)) {
        if (word.startsWith('+'))
            drawing.badge = word.mid(1);
        else if (Colours.contains(word))
            drawing.colour = word;
        else
            fail("unknown colour " + word);
    }
    return drawing;
}

class Library {
public:
    Library(const QString &source, const QString &breeze, const QString &output)
        : source_(source), breeze_(breeze), output_(output)
    {
        output_.mkpath(".");
    }

    void addTable()
    {
        QString section;
        for (const QString &raw : QString::fromUtf8(contentOf(source_.filePath("table.txt"))).split('\n')) {
            const QString line = raw.section('#', 0, 0).simplified();
            const QStringList words = line.split(' ');
            if (line.startsWith('['))
                section = line;
            else if (words.size() >= 3 && words[2] != "-")
                addLine(section, words[0].toInt(), words[1].toUpper(), parseDrawing(words.mid(2)));
        }
    }

    void addData()
    {
        for (const QFileInfo &file : QDir(source_.filePath("data")).entryInfoList(QDir::Files))
            entries_ << QString("<file alias=\"%1\">%2</file>")
                            .arg(file.baseName(), file.filePath().toHtmlEscaped());
    }

    void writeCollection() const
    {
        QFile file(output_.filePath("pictures.qrc"));
        const QString text =
            "<RCC><qresource prefix=\"/pictures\">\n" + entries_.join('\n') + "\n</qresource></RCC>\n";
        if (!file.open(QIODevice::WriteOnly) || file.write(text.toUtf8()) < 0)
            fail("cannot write " + file.fileName());
    }

private:
    void addLine(const QString &section, int number, const QString &name, const Drawing &drawing)
    {
        if (section == "[named]") {
            add("IDB_" + name, number, drawing);
        } else if (section == "[cursors]") {
            add("CUR_" + name, number, drawing);
        } else if (section == "[large]") {
            add("IDB_" + name, 32, drawing);
        } else {
            add("IDB_" + name, 16, drawing);
            add("IDB_" + name + "24", 24, drawing);
        }
    }

    void add(const QString &name, int height, const Drawing &drawing)
    {
        for (const int scale : {1, 2}) {
            const QString fileName = name + (scale == 1 ? ".png" : "@2x.png");
            if (!render(drawing, height, scale).save(output_.filePath(fileName)))
                fail("cannot write " + fileName);
            entries_ << "<file>" + fileName + "</file>";
        }
    }

    QImage render(const Drawing &drawing, int height, int scale) const
    {
        QByteArray svg = contentOf(fileOf(drawing.icon, height));
        if (!drawing.colour.isEmpty())
            svg.replace(StrokeColour, Colours[drawing.colour]);
        QSvgRenderer icon(svg);
        if (!icon.isValid())
            fail("cannot draw " + drawing.icon);

        const QSize size(height * icon.defaultSize().width() / icon.defaultSize().height(), height);
        QImage image(size * scale, QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::transparent);
        QPainter painter(&image);
        painter.scale(scale, scale);
        // The 22-pixel drawings stay sharp only when they keep their size.
        const int margin = height == 24 && icon.defaultSize().height() == 22 ? 1 : 0;
        icon.render(&painter, QRect({}, size).adjusted(margin, margin, -margin, -margin));
        if (!drawing.badge.isEmpty()) {
            const int side = height <= 16 ? 8 : height <= 32 ? 12 : 22;
            QSvgRenderer badge(fileOf(drawing.badge, side));
            badge.render(&painter, QRect(size.width() - side, height - side, side, side));
        }
        return image;
    }

    /// The file of the Breeze icon that was drawn for the size nearest to `height`.
    QString fileOf(const QString &icon, int height) const
    {
        if (icon.startsWith("art/"))
            return source_.filePath(icon);
        QList<int> sizes = {8, 16, 22, 32, 48, 64};
        std::ranges::stable_sort(sizes, {}, [height](int size) { return qAbs(size - height); });
        // Large pictures prefer the coloured drawings, small ones the plain strokes.
        QStringList contexts = {"actions", "emblems",   "status",      "devices",   "places",
                                "apps",    "mimetypes", "preferences", "categories"};
        if (height > 24)
            std::ranges::reverse(contexts);
        for (const int size : sizes) {
            for (const QString &context : contexts) {
                const QString file =
                    breeze_.filePath(QString("%1/%2/%3.svg").arg(context).arg(size).arg(icon));
                if (QFile::exists(file))
                    return file;
            }
        }
        fail("no icon " + icon + " in " + breeze_.path());
    }

    QDir source_;
    QDir breeze_;
    QDir output_;
    QStringList entries_;
};

} // namespace

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_LOGGING_RULES",
            "default.warning=false"); // Qt misses a desktop session, which a build has not.
    const QGuiApplication application(argc, argv);
    const QStringList arguments = application.arguments();
    try {
        if (arguments.size() != 4)
            fail("expected the folders of the table, of the icons and of the output");
        Library library(arguments[1], arguments[2], arguments[3]);
        library.addTable();
        library.addData();
        library.writeCollection();
        return 0;
    } catch (const std::exception &error) {
        QTextStream(stderr) << "RenderPictures: error: " << error.what() << Qt::endl;
        return 1;
    }
}
