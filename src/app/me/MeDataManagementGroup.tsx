import NotesIcon from "~icons/material-symbols/style-outline-rounded";
import { useAtomValue } from "../../core/state/atom";
import { useNavigator } from "../../core/ui/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Row, RowGroup } from "../../core/ui/widgets/Row";
import { notetypeNotesPage } from "../../features/decks/pages";
import { texts } from "../texts";
import { studyFiguresProvider } from "./studyFiguresProvider";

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
