import { type ComponentType, createElement, useEffect, useState } from "react";
import type { PageKey } from "../core/ui/Navigator";
import type { PageScreens } from "../core/ui/NavigatorView";
import {
  cardDetailPage,
  deckCardListPage,
  deckOptionsPage,
  noteDetailScreen,
  notetypeNotesPage,
} from "../features/decks/pages";
import { deckImportPage } from "../features/import/pages";
import { cardPreviewPage, dailyCardPage, studyQuickGuidePage } from "../features/study/pages";
import { policyDocumentsPage, settingsPage } from "./pageKeys";

type Params = Record<string, unknown>;
type Screen = readonly [name: string, component: ComponentType<Params>];

interface ScreenSource {
  load: () => Promise<ComponentType<Params>>;
  loaded?: ComponentType<Params>;
}

/**
 * Fetches a screen when somebody opens it. React's `lazy` would do it too, but it holds back for 300 ms what has just
 * arrived, and each page would come up empty.
 */
function FetchedScreen({ source, params }: { source: ScreenSource; params: Params }) {
  const [Content, setContent] = useState(() => source.loaded);
  useEffect(() => {
    if (Content) return;
    source.load().then(
      (loaded) => {
        source.loaded = loaded;
        setContent(() => loaded);
      },
      (error) =>
        // Thrown while drawing, so that the page's error boundary shows it.
        setContent(() => {
          throw error;
        }),
    );
  }, [Content, source]);
  return Content && createElement(Content, params);
}

/** Binds a page key to its screen. */
function screen<Needed, Result>(
  key: PageKey<Needed, Result>,
  load: () => Promise<ComponentType<Needed extends undefined ? Record<string, never> : Needed>>,
): Screen {
  const source = { load } as unknown as ScreenSource;
  return [key.name, (params) => createElement(FetchedScreen, { source, params })];
}

/** Every page that can be opened over the home shell. One line each. */
const bound: readonly Screen[] = [
  screen(settingsPage, async () => (await import("./settings/SettingsPage")).SettingsPage),
  screen(
    policyDocumentsPage,
    async () => (await import("./agreement/PolicyDocumentsPage")).PolicyDocumentsPage,
  ),
  screen(dailyCardPage, async () => (await import("../features/study/page/DailyCardPage")).DailyCardPage),
  screen(
    studyQuickGuidePage,
    async () => (await import("../features/study/guide/StudyQuickGuide")).StudyQuickGuide,
  ),
  screen(
    cardPreviewPage,
    async () => (await import("../features/study/page/CardPreviewPage")).CardPreviewPage,
  ),
  screen(deckCardListPage, async () => (await import("../features/decks/DeckCardListPage")).DeckCardListPage),
  screen(cardDetailPage, async () => (await import("../features/decks/CardDetailPage")).CardDetailPage),
  screen(noteDetailScreen, async () => (await import("../features/decks/NoteDetailScreen")).NoteDetailScreen),
  screen(
    notetypeNotesPage,
    async () => (await import("../features/decks/NotetypeNotesPage")).NotetypeNotesPage,
  ),
  screen(deckOptionsPage, async () => (await import("../features/decks/DeckOptionsPage")).DeckOptionsPage),
  screen(deckImportPage, async () => (await import("../features/import/DeckImportPage")).DeckImportPage),
];

export const pages: PageScreens = Object.fromEntries(bound);
