/*
 * Maps the names of page keys to the screens that they open. Each entry in the list pairs a key
 * with a function that imports the screen's module, and screen() checks that the two fit and wraps
 * the function in a lazy component. The pairs then become one lookup object. Only the keys are
 * imported at the top; an import of a screen there would load its code at once and undo the
 * laziness. A new page therefore needs a key from a light module and an entry in the list.
 */
import type { ComponentType } from "react";
import { accountPage, loginPage } from "../core/net/loginPage";
import { type LazyComponent, lazyComponent } from "../core/ui/lazyComponent";
import type { PageKey } from "../core/ui/navigator/Navigator";
import { PageSkeleton } from "../core/ui/navigator/PageSkeleton";
import { policyDocumentsPage } from "../features/account/agreement/pages";
import { registerPage } from "../features/account/pages";
import { aiCardPreviewPage, aiSmartCardPage, templateBeautifyPage } from "../features/ai/pages";
import { aiPromptAssistantPage, aiPromptEditorPage, aiPromptListPage } from "../features/ai/prompts/pages";
import { ttsSettingsPage } from "../features/audio/pages";
import { cardDetailPage, noteDetailScreen, notetypeNotesPage } from "../features/browser/pages";
import { deckCardListPage, deckOptionsPage } from "../features/decks/pages";
import { speechRecognitionSettingsPage } from "../features/dictation/pages";
import { cameraPage, cardEditorPage, occlusionEditPage } from "../features/editor/pages";
import { gamePage } from "../features/game/pages";
import { deckImportPage } from "../features/import/pages";
import {
  deckDetailPage,
  myCoursesPage,
  publisherDetailPage,
  reportResolutionPage,
} from "../features/market/pages";
import {
  notetypeDetailPage,
  notetypeEditPage,
  notetypeListPage,
  templateDetailPage,
  templateEditPage,
  templateListPage,
} from "../features/notetypes/pages";
import { audioTrimPage } from "../features/recording/pages";
import { statisticsScreen } from "../features/stats/pages";
import {
  cardPreviewPage,
  dailyCardPage,
  musicPlayerPage,
  playlistPage,
  studyQuickGuidePage,
} from "../features/study/pages";
import { feedbackHubPage, feedbackTicketPage, messageCentrePage } from "../features/support/pages";
import { accountProfilePage } from "./me/pages";
import { settingsPage } from "./settings/pages";

/**
 * The common type that lets screens with different parameters share one list. It no longer says
 * which parameters a screen takes, so a mismatch can't be found from here on. That check happens
 * earlier, in the call of screen(), where key and component are still typed together.
 */
type AnyScreen = LazyComponent<Record<string, unknown>>;
/**
 * Name first, component second, because Object.fromEntries reads the pairs in that order when the
 * lookup is built. The labels only document the positions.
 */
type Screen = readonly [name: string, component: AnyScreen];

/** Binds a page key to its screen, whose code is loaded when the page first opens. */
function screen<Params, Result>(
  key: PageKey<Params, Result>,
  load: () => Promise<ComponentType<Params extends undefined ? Record<string, never> : Params>>,
): Screen {
  // A component that needs certain parameters can't stand in for one that takes arbitrary props,
  // so the type is widened by way of unknown. Nothing changes at run time. The signature above has
  // already compared the component with the key's Params: a key without parameters asks for a
  // component without props, and a screen that needs others fails to compile at its entry. Result
  // isn't compared with the component at all. The local name hides the global fetch within this
  // function.
  const fetch = load as unknown as () => Promise<ComponentType<Record<string, unknown>>>;
  // The function is handed over without being called, so building the list imports no screen.
  // PageSkeleton is passed along as the component for the time of loading. Entries may share a
  // module: the account and login pages both import LoginPage but take different exports from it,
  // and the module is evaluated once for both.
  return [key.name, lazyComponent(fetch, PageSkeleton)];
}

/** All pages that can open over the home shell. */
const bound: readonly Screen[] = [
  screen(settingsPage, async () => (await import("./settings/SettingsPage")).SettingsPage),
  screen(
    policyDocumentsPage,
    async () => (await import("../features/account/agreement/PolicyDocumentsPage")).PolicyDocumentsPage,
  ),
  screen(dailyCardPage, async () => (await import("../features/study/page/DailyCardPage")).DailyCardPage),
  screen(
    studyQuickGuidePage,
    async () => (await import("../features/study/guide/StudyQuickGuide")).StudyQuickGuide,
  ),
  screen(
    musicPlayerPage,
    async () => (await import("../features/study/readAloud/MusicPlayerPage")).MusicPlayerPage,
  ),
  screen(playlistPage, async () => (await import("../features/study/readAloud/PlaylistView")).PlaylistView),
  screen(
    cardPreviewPage,
    async () => (await import("../features/study/page/CardPreviewPage")).CardPreviewPage,
  ),
  screen(
    deckCardListPage,
    async () => (await import("../features/decks/page/DeckCardListPage")).DeckCardListPage,
  ),
  screen(
    cardDetailPage,
    async () => (await import("../features/browser/cards/CardDetailPage")).CardDetailPage,
  ),
  screen(
    noteDetailScreen,
    async () => (await import("../features/browser/notes/NoteDetailScreen")).NoteDetailScreen,
  ),
  screen(
    notetypeNotesPage,
    async () => (await import("../features/browser/notes/NotetypeNotesPage")).NotetypeNotesPage,
  ),
  screen(
    cardEditorPage,
    async () => (await import("../features/editor/page/CreateCardScreen")).CreateCardScreen,
  ),
  screen(
    deckOptionsPage,
    async () => (await import("../features/decks/page/DeckOptionsPage")).DeckOptionsPage,
  ),
  screen(
    occlusionEditPage,
    async () => (await import("../features/editor/occlusion/OcclusionEditPage")).OcclusionEditPage,
  ),
  screen(
    cameraPage,
    async () => (await import("../features/editor/capture/CustomCameraScreen")).CustomCameraScreen,
  ),
  screen(aiSmartCardPage, async () => (await import("../features/ai/cards/AiSmartCardPage")).AiSmartCardPage),
  screen(
    aiCardPreviewPage,
    async () => (await import("../features/ai/cards/AiCardPreviewPage")).AiCardPreviewPage,
  ),
  screen(
    templateBeautifyPage,
    async () => (await import("../features/ai/beautify/TemplateBeautifyPage")).TemplateBeautifyPage,
  ),
  screen(ttsSettingsPage, async () => (await import("../features/audio/TtsSettingsPage")).TtsSettingsPage),
  screen(
    speechRecognitionSettingsPage,
    async () =>
      (await import("../features/dictation/SpeechRecognitionSettingsPage")).SpeechRecognitionSettingsPage,
  ),
  screen(audioTrimPage, async () => (await import("../features/recording/AudioTrimPage")).AudioTrimPage),
  screen(
    statisticsScreen,
    async () => (await import("../features/stats/page/StatisticsScreen")).StatisticsScreen,
  ),
  screen(
    aiPromptListPage,
    async () => (await import("../features/ai/prompts/AiPromptListPage")).AiPromptListPage,
  ),
  screen(
    aiPromptEditorPage,
    async () => (await import("../features/ai/prompts/AiPromptEditorPage")).AiPromptEditorPage,
  ),
  screen(
    aiPromptAssistantPage,
    async () => (await import("../features/ai/prompts/AiPromptAssistantPage")).AiPromptAssistantPage,
  ),
  screen(deckImportPage, async () => (await import("../features/import/DeckImportPage")).DeckImportPage),
  screen(
    notetypeListPage,
    async () => (await import("../features/notetypes/page/NotetypeListPage")).NotetypeListPage,
  ),
  screen(
    notetypeDetailPage,
    async () => (await import("../features/notetypes/page/NotetypeDetailPage")).NotetypeDetailPage,
  ),
  screen(
    notetypeEditPage,
    async () => (await import("../features/notetypes/page/AnkiNoteTypeEditPage")).AnkiNoteTypeEditPage,
  ),
  screen(
    templateListPage,
    async () => (await import("../features/templates/AnkiTemplateListPage")).AnkiTemplateListPage,
  ),
  screen(
    templateDetailPage,
    async () => (await import("../features/templates/AnkiTemplateDetailPage")).AnkiTemplateDetailPage,
  ),
  screen(
    templateEditPage,
    async () => (await import("../features/templates/AnkiTemplateEditPage")).AnkiTemplateEditPage,
  ),
  screen(
    feedbackHubPage,
    async () => (await import("../features/support/feedback/FeedbackHubPage")).FeedbackHubPage,
  ),
  screen(
    feedbackTicketPage,
    async () =>
      (await import("../features/support/feedback/FeedbackTicketDetailPage")).FeedbackTicketDetailPage,
  ),
  screen(
    messageCentrePage,
    async () => (await import("../features/support/messages/MessageCentrePage")).MessageCentrePage,
  ),
  screen(deckDetailPage, async () => (await import("../features/market/DeckDetailPage")).DeckDetailPage),
  screen(
    publisherDetailPage,
    async () => (await import("../features/market/PublisherDetailPage")).PublisherDetailPage,
  ),
  screen(
    reportResolutionPage,
    async () => (await import("../features/market/ReportResolutionPage")).ReportResolutionPage,
  ),
  screen(myCoursesPage, async () => (await import("../features/market/MyCoursesPage")).MyCoursesPage),
  screen(gamePage, async () => (await import("../features/game/battle/GamePage")).GamePage),
  screen(accountPage, async () => (await import("../features/account/LoginPage")).AccountPage),
  screen(loginPage, async () => (await import("../features/account/LoginPage")).LoginPage),
  screen(registerPage, async () => (await import("../features/account/RegisterPage")).RegisterPage),
  screen(accountProfilePage, async () => (await import("./me/AccountProfilePage")).AccountProfilePage),
];

/**
 * Built once, when this module is first evaluated, so a name keeps the same component for as long
 * as the app runs. Building it anew during a render would give React different component types and
 * make it remount the open page with its state lost. Names must be unique across the keys: if two
 * entries had the same name, the later one would replace the earlier without an error. A name that
 * isn't bound above gives undefined.
 */
export const pages: Readonly<Record<string, AnyScreen>> = Object.fromEntries(bound);
