/*
 * Renders one piece of a field from its stored source, choosing the display by the kind of the
 * first token in it. It never touches the document: deleting and editing go through callbacks, and
 * the caller then supplies the changed source.
 */
import { type ReactNode, useMemo } from "react";
import CloseIcon from "~icons/material-symbols/close-rounded";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useText } from "../../../core/ui/useText";
import { findTokens } from "../../render/AnkiTokenStreamParser";
import type { FlowToken } from "../../render/contentTokens";
import { AnkiInlineImage } from "../../render/view/media/AnkiInlineImage";
import { InlineImagePreview } from "../../render/view/media/InlineImagePreview";
import { classifyInlineImage } from "../../render/view/media/mediaReference";
import { NativeHtmlText } from "../../render/view/native/FlowText";
import { SlotView } from "../../render/view/native/SlotView";
import { texts } from "../texts";

interface PieceViewProps {
  source: string;
  onRemove: () => void;
  /** Opens a sheet to edit it. */
  onEditFormula: (latex: string) => void;
  /**
   * Gets no argument, unlike `onEditFormula`: the caller reads the speech from the source again.
   */
  onEditSpeech: () => void;
}

/** Shows a picture, a sound or a formula within the text. */
export function PieceView({ source, onRemove, onEditFormula, onEditSpeech }: PieceViewProps) {
  const say = useText();
  // Parsed again only when the source changes; tokens after the first are ignored.
  const token = useMemo(() => findTokens(source)[0]?.token, [source]);
  // Markup without a token of its own is shown as HTML, but a comment is not: `<hr>` matches the
  // pattern, while `<!-- x -->` does not, and nothing is rendered.
  if (!token || token.kind === "text") return /<(?!!)/.test(source) && <NativeHtmlText html={source} />;
  // A formula without `latex` skips this branch and ends at the last line, where it is shown but
  // cannot be edited.
  if (token.kind === "math" && token.latex !== undefined) {
    const { latex } = token;
    return (
      <button
        type="button"
        aria-label={say(texts.editFormulaOf(latex))}
        onClick={() => onEditFormula(latex)}
        className="mx-0.5 rounded-md border border-brand/35 bg-brand-soft/40 px-1.5 py-0.5"
      >
        <SlotView token={token} />
      </button>
    );
  }
  if (token.kind === "image") {
    // Only a picture from a local file gets the preview with a way to remove it.
    if (classifyInlineImage(token.src) !== "localFile") return <AnkiInlineImage src={token.src} />;
    return <InlineImagePreview src={token.src} onRemove={onRemove} className="my-1 inline-flex size-25" />;
  }
  // A sound file shows its name as plain text, while the text of generated speech is a button that
  // opens its sheet.
  if (token.kind === "audio" || token.kind === "tts")
    return (
      <SoundPiece token={token} onRemove={onRemove}>
        {token.kind === "audio" ? (
          <span className="max-w-40 truncate text-sm">{token.fileName}</span>
        ) : (
          <button
            type="button"
            aria-label={say(texts.editSpeechOf(token.text))}
            onClick={onEditSpeech}
            className="min-h-9 max-w-40 truncate text-sm"
          >
            {token.text}
          </button>
        )}
      </SoundPiece>
    );
  return <SlotView token={token} />;
}

/**
 * Puts the token's own view, a name and a delete button in one row. The name is passed as
 * children, because only speech can be edited.
 */
function SoundPiece({
  token,
  onRemove,
  children,
}: {
  token: FlowToken;
  onRemove: () => void;
  children: ReactNode;
}) {
  const say = useText();
  return (
    <span className="my-0.5 inline-flex max-w-full items-center rounded-full bg-raised align-middle">
      <SlotView token={token} />
      {children}
      <button
        type="button"
        aria-label={say(commonTexts.delete)}
        onClick={onRemove}
        className="flex size-9 items-center justify-center text-muted"
      >
        <CloseIcon />
      </button>
    </span>
  );
}
