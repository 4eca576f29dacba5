/*
 * Pairs the icon and label of menu entries with the action for a tap. An action gets the state
 * container, from which it takes the navigator to push a page, or in which it sets a provider. The
 * AI and game actions load their modules by a dynamic import when they run.
 */
import SparkleIcon from "~icons/material-symbols/auto-awesome-rounded";
import FolderIcon from "~icons/material-symbols/create-new-folder-rounded";
import ImportIcon from "~icons/material-symbols/download-rounded";
import PeopleIcon from "~icons/material-symbols/group-rounded";
import RoomIcon from "~icons/material-symbols/meeting-room-rounded";
import RobotIcon from "~icons/material-symbols/smart-toy-rounded";
import CardsIcon from "~icons/material-symbols/style-rounded";
import type { Container } from "../core/state/createContainer";
import { navigatorProvider } from "../core/ui/navigator/navigatorProvider";
import { deckCardListPage, deckOptionsPage } from "../features/decks/pages";
import { cardEditorPage } from "../features/editor/pages";
import { deckImportPage } from "../features/import/pages";
import type { FanMenuEntry } from "./FanMenu";
import { shellTexts } from "./shellTexts";

/** An entry of the fan menu, with the action for a tap. */
type Entry = FanMenuEntry & { open?(container: Container): void };

/**
 * Repeated calls get the same module, so an early call merely moves the loading ahead of the tap.
 */
export const fetchAiCards = () => import("../features/ai/goToAiCards");

export const aiEntry: Entry = {
  icon: <SparkleIcon />,
  label: shellTexts.makeCards,
  open: async ({ set }) => set((await fetchAiCards()).goToAiCards),
};

export const createEntries: readonly Entry[] = [
  {
    icon: <CardsIcon />,
    label: shellTexts.createCard,
    open: ({ get }) => void get(navigatorProvider).push(cardEditorPage, {}),
  },
  {
    icon: <FolderIcon />,
    label: shellTexts.createDeck,
    open: async ({ get }) => {
      const navigator = get(navigatorProvider);
      // The page hands back the id of the deck, or undefined if there is none to open.
      const deckId = await navigator.push(deckOptionsPage, {});
      // Opens the new deck, since home does not show decks without cards.
      if (deckId !== undefined) await navigator.push(deckCardListPage, { deckId });
    },
  },
  {
    icon: <ImportIcon />,
    label: shellTexts.importDeck,
    open: ({ get }) => void get(navigatorProvider).push(deckImportPage),
  },
];

/**
 * Builds the action for one kind of opponent, so that both game entries share the loading of the
 * lobby module.
 */
const plays = (opponent: { aiMode: boolean }) => async (container: Container) => {
  const { startFromLobby } = await import("../features/game/lobby/startFromLobby");
  await startFromLobby(container, opponent);
};

/**
 * The last entry has no action, which is why open is optional in Entry.
 */
export const gameEntries: readonly Entry[] = [
  { icon: <RobotIcon />, label: shellTexts.playAi, open: plays({ aiMode: true }) },
  { icon: <PeopleIcon />, label: shellTexts.playPeople, open: plays({ aiMode: false }) },
  {
    icon: <RoomIcon />,
    label: shellTexts.playRoom,
    disabled: true,
    disabledMessage: shellTexts.roomNotOpenYet,
  },
];
