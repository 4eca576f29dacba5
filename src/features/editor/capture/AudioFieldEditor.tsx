import CloseIcon from "~icons/material-symbols/close-rounded";
import MicIcon from "~icons/material-symbols/mic-rounded";
import SpeechIcon from "~icons/material-symbols/record-voice-over-outline-rounded";
import { soundMarkup, speechMarkup } from "../../../core/text/fieldMarkup";
import type { Text } from "../../../core/text/Text";
import { removingOne } from "../../../core/ui/doubleTap";
import type { ConfirmQuestion } from "../../../core/ui/navigator/Navigator";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { showTtsSpecSheet } from "../../audio/showTtsSpecSheet";
import { findTokens } from "../../render/AnkiTokenStreamParser";
import { type FieldPiece, splitFieldText } from "../../render/splitFieldText";
import { PlayableSounds } from "../../render/view/media/PlayableSounds";
import { SlotView } from "../../render/view/native/SlotView";
import type { FieldEditorProps } from "../FieldEditorProps";
import { texts as editorTexts } from "../texts";
import { withoutPieces, withReplaced, withSound, withSpeech } from "./fieldMedia";
import { OtherContent } from "./OtherContent";
import { recordSound } from "./recordSound";
import { texts } from "./texts";

const isAudio = (piece: FieldPiece) => piece.kind === "sound" || piece.kind === "speech";

const replaceByRecording = {
  title: texts.replaceAudio,
  body: texts.replaceAudioBody,
  confirm: texts.continueRecording,
};

const replaceBySpeech = {
  title: texts.replaceSpeech,
  body: texts.replaceSpeechBody,
  confirm: texts.configureSpeech,
};

/** Edits a field with recordings and text to speech. */
export function AudioFieldEditor({ value, onChange, field, label }: FieldEditorProps) {
  const say = useText();
  const navigator = useNavigator();
  const { singleMediaOnly: isSingle, allowRecord, allowTts, placeholder } = field.formatConfig;
  const pieces = splitFieldText(value);
  const entries = pieces.filter(isAudio);

  const confirmReplacement = async (question: ConfirmQuestion) =>
    !isSingle || entries.length === 0 || (await navigator.confirm(question));
  const remainingPieces = () => (isSingle ? splitFieldText(withoutPieces(pieces, isAudio)) : pieces);

  const recordNewAudio = async () => {
    const name = (await confirmReplacement(replaceByRecording)) && (await recordSound(navigator));
    if (name) onChange(withSound(remainingPieces(), soundMarkup(name)));
  };
  const addTtsVoice = async () => {
    const [only] = entries;
    if (isSingle && only?.kind === "speech") return editSpeech(only);
    const speech = (await confirmReplacement(replaceBySpeech)) && (await showTtsSpecSheet(navigator));
    if (speech) onChange(withSpeech(remainingPieces(), speechMarkup(speech)));
  };
  const editSpeech = async (entry: FieldPiece) => {
    const speech = entry.kind === "speech" && (await showTtsSpecSheet(navigator, entry.speech));
    if (speech) onChange(withReplaced(pieces, entry, speechMarkup(speech)));
  };
  const addButtons = (record: Text, speech: Text) => (
    <div className="flex flex-wrap justify-center gap-2">
      {allowRecord && (
        <Button
          kind="secondary"
          className="px-3.5"
          icon={<MicIcon className="text-xl" />}
          onClick={recordNewAudio}
        >
          {say(record)}
        </Button>
      )}
      {allowTts && (
        <Button
          kind="secondary"
          className="px-3.5"
          icon={<SpeechIcon className="text-xl" />}
          onClick={addTtsVoice}
        >
          {say(speech)}
        </Button>
      )}
    </div>
  );

  return (
    <fieldset aria-label={label} className="flex flex-col gap-2">
      <div className="flex min-h-8 flex-wrap-reverse items-center justify-end gap-2 *:max-w-full *:shrink-0">
        {!isSingle && entries.length > 0 && addButtons(texts.recordNewAudio, texts.addSpeech)}
        <Chip>{say(isSingle ? texts.singleAudio : texts.multiAudio(entries.length))}</Chip>
      </div>
      {entries.length === 0 ? (
        <div className="flex flex-col items-center gap-3 rounded-2xl border border-line border-dashed bg-raised/50 px-4 py-6 text-center">
          <span className="flex size-12 items-center justify-center rounded-full bg-brand-soft text-2xl text-brand">
            <MicIcon />
          </span>
          <span className="text-sm text-muted">{placeholder || say(texts.noAudio)}</span>
          {addButtons(texts.record, texts.speech)}
        </div>
      ) : (
        <PlayableSounds>
          <ul className="flex flex-col gap-2">
            {entries.map((entry, index) => (
              <AudioEntry
                key={`${index} ${entry.source}`}
                piece={entry}
                onEdit={() => editSpeech(entry)}
                onRemove={() => onChange(withoutPieces(pieces, (piece) => piece === entry))}
              />
            ))}
          </ul>
          {isSingle && addButtons(texts.recordAgain, texts.editSpeech)}
        </PlayableSounds>
      )}
      <OtherContent html={withoutPieces(pieces, isAudio)} />
    </fieldset>
  );
}

interface AudioEntryProps {
  piece: FieldPiece;
  onEdit: () => void;
  onRemove: () => void;
}

function AudioEntry({ piece, onEdit, onRemove }: AudioEntryProps) {
  const say = useText();
  const token = findTokens(piece.source)[0]?.token;
  const look = "line-clamp-2 min-w-0 flex-1 text-left text-sm";
  return (
    <li className="flex min-h-13 items-center gap-2 rounded-2xl border border-line/60 bg-surface pl-2">
      {token && <SlotView token={token} />}
      {piece.kind === "speech" ? (
        <button
          type="button"
          aria-label={say(editorTexts.editSpeechOf(piece.speech.text))}
          onClick={onEdit}
          className="flex min-h-13 min-w-0 flex-1 items-center"
        >
          <span className={look}>{piece.speech.text}</span>
        </button>
      ) : (
        <span className={look}>{piece.kind === "sound" && piece.fileName}</span>
      )}
      <IconButton
        icon={<CloseIcon />}
        label={say(texts.remove)}
        onClick={removingOne(onRemove)}
        className="text-muted text-xl"
      />
    </li>
  );
}
