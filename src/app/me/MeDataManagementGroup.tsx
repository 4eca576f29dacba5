import NotesIcon from "~icons/material-symbols/style-outline-rounded";
import { useAtomValue } from "../../core/state/atom";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Row, RowGroup } from "../../core/ui/widgets/Row";
import { notetypeNotesPage } from "../../features/browser/pages";
import { studyFiguresProvider } from "./studyFiguresProvider";
import { texts } from "./texts";

/** What the learner's cards are made of. */
export function MeDataManagementGroup() {
  const say = useText();
  const navigator = useNavigator();
  const { data: figures } = useAtomValue(studyFiguresProvider);
  return (
    <RowGroup title={say(texts.dataManagement)}>
      <Row
        icon={<NotesIcon />}
        title={say(texts.notes)}
        value={figures?.totalNotes}
        onTap={() => navigator.push(notetypeNotesPage, {})}
      />
    </RowGroup>
  );
}
