/*
 * Picks the view for one piece of a card's flow by the kind of its token. Pictures and code each
 * have two sources or forms, and isAlone matters just for sound that is not video.
 */
import type { FlowToken } from "../contentTokens";
import { AnkiInlineImage } from "./AnkiInlineImage";
import { isVideo } from "./AutoplayQueue";
import { CodeBlockView } from "./CodeBlockView";
import { Formula } from "./Formula";
import { InlineAudio } from "./InlineAudio";
import { MediaVideo } from "./MediaVideo";
import { OcclusionCardView } from "./OcclusionCardView";
import { PlayChip } from "./PlayChip";

interface SlotViewProps {
  token: FlowToken;
  /** It has a line to itself. */
  isAlone?: boolean;
}

/** Whatever stands in the text and is not text. */
export function SlotView({ token, isAlone }: SlotViewProps) {
  switch (token.kind) {
    case "audio":
      // Video arrives as an audio token, so it is sorted out before the choice between a player
      // and a chip.
      if (isVideo(token)) return <MediaVideo fileName={token.fileName} />;
      return isAlone ? <InlineAudio token={token} /> : <PlayChip token={token} />;
    case "tts":
      return <PlayChip token={token} />;
    case "image":
      return <AnkiInlineImage src={token.src} markup={token.source} />;
    case "occlusion":
      return <OcclusionCardView token={token} />;
    case "math":
      // A formula that comes with a picture is shown as that picture, even when it has LaTeX too.
      if (token.imageSrc) return <AnkiInlineImage src={token.imageSrc} markup={token.source} isFormula />;
      return <Formula latex={token.latex ?? ""} isInline={token.isInline} />;
    case "code":
      return token.inline ? <code>{token.code}</code> : <CodeBlockView code={token.code} />;
    case "text":
      return token.text;
  }
}
