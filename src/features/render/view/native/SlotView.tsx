import type { CSSProperties } from "react";
import type { FlowToken } from "../../contentTokens";
import { AnkiInlineImage } from "../media/AnkiInlineImage";
import { isVideo } from "../media/AutoplayQueue";
import { InlineAudio } from "../media/InlineAudio";
import { MediaVideo } from "../media/MediaVideo";
import { OcclusionCardView } from "../media/OcclusionCardView";
import { PlayChip } from "../media/PlayChip";
import { CodeBlockView } from "./CodeBlockView";
import { Formula } from "./Formula";

interface SlotViewProps {
  token: FlowToken;
  /** Whether it has a line of its own. */
  isAlone?: boolean;
  /** The size of a picture, from the card's style sheets. */
  size?: CSSProperties;
}

/** Draws a token that is not text. */
export function SlotView({ token, isAlone, size }: SlotViewProps) {
  switch (token.kind) {
    case "audio":
    case "tts":
      if (token.kind === "audio" && isVideo(token)) return <MediaVideo fileName={token.fileName} />;
      return isAlone ? <InlineAudio token={token} /> : <PlayChip token={token} />;
    case "image":
      return <AnkiInlineImage src={token.src} markup={token.source} size={size} />;
    case "occlusion":
      return <OcclusionCardView token={token} />;
    case "math":
      if (token.imageSrc) return <AnkiInlineImage src={token.imageSrc} markup={token.source} isFormula />;
      return <Formula latex={token.latex ?? ""} isInline={token.isInline} />;
    case "code":
      return token.inline ? <code>{token.code}</code> : <CodeBlockView {...token} />;
    case "text":
      return token.text;
  }
}
