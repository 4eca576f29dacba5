import { isLoggedInProvider } from "../core/net/AuthNotifier";
import type { Container } from "../core/state/createContainer";
import { AppToast } from "../core/ui/AppToast";
import { navigatorProvider } from "../core/ui/navigator/navigatorProvider";
import { sourceModeProvider, typedTextProvider, withParagraph } from "../features/ai/cards/sourceTexts";
import { goToAiCards } from "../features/ai/goToAiCards";
import { shellTexts } from "./shellTexts";

/** Opens the dictation, then the page that makes cards of the dictated text. */
export async function dictateForCards(container: Container) {
  const { showVoiceDictationSheet } = await import("../features/dictation/showVoiceDictationSheet");
  const dictatedText = await showVoiceDictationSheet(container.get(navigatorProvider));
  if (!dictatedText) return;
  // Stored first, so that the text is not lost if the learner cancels the login.
  container.set(typedTextProvider, withParagraph(container.get(typedTextProvider), dictatedText));
  container.set(sourceModeProvider, "text");
  await container.set(goToAiCards);
  if (!container.get(isLoggedInProvider)) AppToast.info(shellTexts.dictationKept);
}
