import type { ReactNode } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import SparkleIcon from "~icons/material-symbols/auto-awesome-rounded";
import CreateFolderIcon from "~icons/material-symbols/create-new-folder-outline-rounded";
import DeleteIcon from "~icons/material-symbols/delete-outline-rounded";
import RenameIcon from "~icons/material-symbols/edit-outline-rounded";
import ListenIcon from "~icons/material-symbols/headphones-outline-rounded";
import SettingsIcon from "~icons/material-symbols/settings-outline-rounded";
import type { AnkiDeck } from "../../core/db/AnkiDeck";
import { defaultDeckId } from "../../core/db/ids";
import { hasAiProvider } from "../../core/net/hasAiProvider";
import { atom, type Setter, useAtomValue } from "../../core/state/atom";
import { deckDisplayName, ownDeckName, parentDeckName } from "../../core/text/deckNames";
import type { Text } from "../../core/text/Text";
import { AppToast } from "../../core/ui/AppToast";
import { commonTexts } from "../../core/ui/commonTexts";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Row } from "../../core/ui/widgets/Row";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { goToAiCards } from "../ai/goToAiCards";
import { texts as aiTexts } from "../ai/texts";
import { cardEditorPage } from "../editor/pages";
import { musicPlayerPage } from "../study/pages";
import { DeckNameDialog } from "./DeckNameDialog";
import { DeleteDeckDialog } from "./DeleteDeckDialog";
import { changeDeckName, deleteDeck, ensureDeck, typedDeckName } from "./deckActions";
import { deckOptionsPage } from "./pages";
import { texts } from "./texts";

type ListedDeck = Pick<AnkiDeck, "id" | "name">;

/** An entry in the menu of a deck, which is the same on all pages. */
interface DeckAction {
  readonly icon: ReactNode;
  readonly label: Text;
  readonly danger?: boolean;
  run(deck: ListedDeck, use: { navigator: Navigator; set: Setter }): Promise<unknown>;
}

const writeCard: DeckAction = {
  icon: <AddIcon />,
  label: texts.createCard,
  run: ({ id }, { navigator }) => navigator.push(cardEditorPage, { deckId: id }),
};

const makeCards: DeckAction = {
  icon: <SparkleIcon className="text-amber" />,
  label: aiTexts.aiCards,
  run: ({ id }, { set }) => set(goToAiCards, { deckId: id }),
};

const listen: DeckAction = {
  icon: <ListenIcon />,
  label: texts.listen,
  run: ({ id }, { navigator }) => navigator.push(musicPlayerPage, { deckId: id }),
};

const deckActions: readonly DeckAction[] = [
  {
    icon: <CreateFolderIcon />,
    label: texts.addSubdeck,
    run: ({ name }, { navigator }) => navigator.push(deckOptionsPage, { parentDeckName: name }),
  },
  {
    icon: <RenameIcon />,
    label: texts.rename,
    run: ({ id, name }, { navigator, set }) =>
      navigator.showDialog((close) => (
        <DeckNameDialog
          title={texts.renameDeck}
          hint={texts.enterNewName}
          confirm={texts.rename}
          name={ownDeckName(name)}
          onConfirm={(typed) => set(changeDeckName, { id, name: typedDeckName(typed, parentDeckName(name)) })}
          onClose={close}
        />
      )),
  },
  {
    icon: <SettingsIcon />,
    label: commonTexts.settings,
    run: ({ id }, { navigator }) => navigator.push(deckOptionsPage, { deckId: id }),
  },
  {
    icon: <DeleteIcon />,
    label: texts.deleteDeck,
    danger: true,
    run: ({ id, name }, { navigator, set }) =>
      navigator.showDialog((close) => (
        <DeleteDeckDialog
          name={ownDeckName(name)}
          onConfirm={(deleteNotes) => set(deleteDeck, { id, deleteNotes })}
          onClose={close}
        />
      )),
  },
];

/** The default deck cannot be changed, since cards without another deck go there. */
const actionsFor = ({ id }: ListedDeck, hasAi: boolean): readonly DeckAction[] => [
  writeCard,
  ...(hasAi ? [makeCards] : []),
  listen,
  ...(id === defaultDeckId ? [] : deckActions),
];

/** Opens the menu of a deck, and runs the chosen action. */
export const openDeckActions = atom(null, async (get, set, deck: ListedDeck) => {
  const navigator = get(navigatorProvider);
  const action = await navigator.showSheet<DeckAction>((close) => (
    <DeckActionSheet deck={deck} onChoose={close} />
  ));
  if (!action) return;
  const id = await set(ensureDeck, deck);
  if (id.ok) await action.run({ id: id.value, name: deck.name }, { navigator, set });
  else AppToast.error(id.error);
});

function DeckActionSheet({ deck, onChoose }: { deck: ListedDeck; onChoose: (action: DeckAction) => void }) {
  const say = useText();
  const hasAi = useAtomValue(hasAiProvider) !== false;
  return (
    <Sheet title={say(deckDisplayName(deck))}>
      <div className="-mx-4">
        {actionsFor(deck, hasAi).map((action) => (
          <Row
            key={action.label.en}
            icon={action.icon}
            title={say(action.label)}
            danger={action.danger}
            chevron={false}
            onTap={() => onChoose(action)}
          />
        ))}
      </div>
    </Sheet>
  );
}
