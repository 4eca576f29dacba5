import PromptsIcon from "~icons/material-symbols/auto-awesome-outline-rounded";
import TypesIcon from "~icons/material-symbols/category-outline-rounded";
import TemplatesIcon from "~icons/material-symbols/dashboard-customize-outline-rounded";
import NotesIcon from "~icons/material-symbols/description-outline-rounded";
import { notetypeListProvider } from "../../core/db/notetypes/notetypeListProvider";
import { hasAiProvider } from "../../core/net/hasAiProvider";
import { useAtomValue } from "../../core/state/atom";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Row, RowGroup } from "../../core/ui/widgets/Row";
import { userPromptCount } from "../../features/ai/prompts/AiPromptRepository";
import { aiPromptListPage } from "../../features/ai/prompts/pages";
import { notetypeNotesPage } from "../../features/browser/pages";
import { notetypeListPage, templateListPage } from "../../features/notetypes/pages";
import { collectionCountsProvider } from "./collectionCountsProvider";
import { texts } from "./texts";

/** Links to note types, templates, notes and prompts, with the number of each. */
export function MeDataManagementGroup() {
  const say = useText();
  const navigator = useNavigator();
  const { data: notetypes } = useAtomValue(notetypeListProvider);
  const { data: prompts } = useAtomValue(userPromptCount(null));
  const hasAi = useAtomValue(hasAiProvider) !== false;
  const { data: counts } = useAtomValue(collectionCountsProvider);
  return (
    <RowGroup title={say(texts.dataManagement)}>
      <Row
        icon={<TypesIcon />}
        title={say(texts.notetypes)}
        value={notetypes?.length}
        onTap={() => navigator.push(notetypeListPage)}
      />
      <Row
        icon={<TemplatesIcon />}
        title={say(texts.cardTemplates)}
        value={notetypes?.reduce((sum, { tmpls }) => sum + tmpls.length, 0)}
        onTap={() => navigator.push(templateListPage, {})}
      />
      <Row
        icon={<NotesIcon />}
        title={say(texts.notes)}
        value={counts?.notes}
        onTap={() => navigator.push(notetypeNotesPage, {})}
      />
      {hasAi && (
        <Row
          icon={<PromptsIcon />}
          title={say(texts.prompts)}
          // Built-in prompts are not counted, so "0" would be misleading.
          value={prompts || undefined}
          onTap={() => navigator.push(aiPromptListPage, {})}
        />
      )}
    </RowGroup>
  );
}
