import MicIcon from "~icons/material-symbols/mic-outline-rounded";
import CameraIcon from "~icons/material-symbols/photo-camera-outline-rounded";
import SpeechIcon from "~icons/material-symbols/record-voice-over-outline-rounded";
import DictationIcon from "~icons/material-symbols/speech-to-text-rounded";
import type { AnkiNoteField } from "../../../core/db/notetypes/AnkiNotetype";
import { pictureMarkup, soundMarkup, speechMarkup } from "../../../core/text/fieldMarkup";
import { escapeHtml } from "../../../core/text/html";
import { AppToast } from "../../../core/ui/AppToast";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { showTtsSpecSheet } from "../../audio/showTtsSpecSheet";
import { showVoiceDictationSheet } from "../../dictation/showVoiceDictationSheet";
import { texts as dictationTexts } from "../../dictation/texts";
import { splitFieldText } from "../../render/splitFieldText";
import type { FieldInsertion } from "../FieldEditorProps";
import { cameraPage } from "../pages";
import { showWordSplitSheet } from "../showWordSplitSheet";
import { recordSound } from "./recordSound";
import { showPhotoTextSheet } from "./showPhotoTextSheet";
import { texts } from "./texts";

const takesMedia = ({ formatConfig }: AnkiNoteField) =>
  !["plainText", "latex"].includes(formatConfig.contentType);

/** Only fields for media have this option. Text fields accept any number of pictures and sounds. */
const takesOneOnly = ({ formatConfig }: AnkiNoteField) =>
  formatConfig.singleMediaOnly && ["image", "audio", "video"].includes(formatConfig.contentType);

function hasRoomForSound(field: AnkiNoteField, value: string): boolean {
  const hasSound = splitFieldText(value).some(({ kind }) => kind === "sound" || kind === "speech");
  if (!takesOneOnly(field) || !hasSound) return true;
  AppToast.warning(texts.oneSoundOnly);
  return false;
}

/** The toolbar's buttons for dictation, photos, recordings and text to speech. */
export const mediaInsertions: readonly FieldInsertion[] = [
  {
    icon: <DictationIcon />,
    label: dictationTexts.voiceInput,
    isSpeech: true,
    isOffered: () => true,
    insert: ({ navigator }) => showVoiceDictationSheet(navigator),
  },
  {
    icon: <CameraIcon />,
    label: texts.insertPicture,
    isOffered: () => true,
    async insert({ navigator, field, value }) {
      const isFull = takesOneOnly(field) && splitFieldText(value).some(({ kind }) => kind === "picture");
      // Warns before the photo is taken. Its text can still be used.
      if (takesMedia(field) && isFull) AppToast.warning(texts.onePictureOnly);
      const captured = await navigator.push(cameraPage, {
        offersPicture: takesMedia(field) && !isFull,
        offersText: true,
      });
      if (!captured) return undefined;
      return captured.action === "insertImage"
        ? pictureMarkup(captured.name)
        : pickWords(navigator, captured.photo);
    },
  },
  {
    icon: <MicIcon />,
    label: texts.insertSound,
    isOffered: (field) => takesMedia(field) && field.formatConfig.allowRecord,
    async insert({ navigator, field, value }) {
      if (!hasRoomForSound(field, value)) return undefined;
      const name = await recordSound(navigator);
      return name && soundMarkup(name);
    },
  },
  {
    icon: <SpeechIcon />,
    label: texts.insertSpeech,
    isOffered: (field) => takesMedia(field) && field.formatConfig.allowTts,
    async insert({ navigator, field, value, words }) {
      if (!hasRoomForSound(field, value)) return undefined;
      const speech = await showTtsSpecSheet(navigator, { text: words });
      return speech && speechMarkup(speech);
    },
  },
];

async function pickWords(navigator: Navigator, photo: File): Promise<string | undefined> {
  const text = await showPhotoTextSheet(navigator, photo);
  if (text === undefined) return undefined;
  if (!text) {
    AppToast.warning(texts.noText);
    return undefined;
  }
  const picked = (await showWordSplitSheet(navigator, text))?.trim();
  if (!picked) return undefined;
  AppToast.showSuccess(texts.textInserted);
  return escapeHtml(picked).replaceAll("\n", "<br>");
}
