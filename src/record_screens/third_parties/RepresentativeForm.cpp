#include "record_screens/third_parties/RepresentativeForm.h"

#include "foundation/options/Options.h"
#include "record_screens/FormParts.h"

using namespace Form;

namespace {

constexpr TextId Code{11894};
constexpr TextId Fax{11895};
constexpr TextId Telephone{11896};
constexpr TextId Street{11898};
constexpr TextId Details{11900};
constexpr TextId CarPhone{11901};
constexpr TextId Mobile{11902};
constexpr TextId Commission{11903};
constexpr TextId FurtherDetails{11904};
constexpr TextId TaxNumber{11905};
constexpr TextId Withholding{11907};
constexpr TextId WebPassword{11908};

constexpr int NotesHelp = 1321;

Item line(const QString &name, TextId caption)
{
    return field(name).caption(LoadText(caption));
}

} // namespace

void TfrmNDFRepresentant::CreateControls()
{
    TfrmNDForm::CreateControls();
    addAbovePages(Row{line("rpID", Code), field("rpNom")});
    addPage(
        Page{LoadText(Details),
             Row{Group{LoadText(Details), line("rpAdresse1", Street), field("rpAdresse2").noCaption(),
                       townLines("rp"), line("rpTel", Telephone), line("rpFax", Fax), mailField("rpMail"),
                       line("rpWebPassWord", WebPassword).when(GetAppOptions().IsWebLogActive()),
                       line("rpCIF", TaxNumber)},
                 Group{LoadText(FurtherDetails), line("rpTelVo", CarPhone), line("rpTelPo", Mobile),
                       line("rpTauxCom", Commission).unit("%"), line("rpTauxIRPF", Withholding).unit("%")}}});
    AddNotesPage("rpNotes", NotesHelp);
}
