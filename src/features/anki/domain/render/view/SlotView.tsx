import type { FlowToken } from "../contentTokens";
import { AnkiInlineImage } from "./AnkiInlineImage";
import { isVideo } from "./AutoplayQueue";
import { CodeBlockView } from "./CodeBlockView";
import { Formula } from "./Formula";
import { MediaVideo } from "./MediaVideo";
import { OcclusionCardView } from "./OcclusionCardView";
import { PlayChip } from "./PlayChip";

/** Whatever stands in the text and is not text. */
export function SlotView({ token }: { token: FlowToken }) {
  switch (token.kind) {
    case "audio":
      return isVideo(token) ? <MediaVideo fileName={token.fileName} /> : <PlayChip token={token} />;
    case "tts":
      return <PlayChip token={token} />;
    case "image":
      return <AnkiInlineImage src={token.src} markup={token.source} />;
    case "occlusion":
      return <OcclusionCardView token={token} />;
    case "math":
      if (token.imageSrc) return <AnkiInlineImage src={token.imageSrc} markup={token.source} isFormula />;
      return <Formula latex={token.latex ?? ""} isInline={token.isInline} />;
    case "code":
      return token.inline ? <code>{token.code}</code> : <CodeBlockView code={token.code} />;
    case "text":
      return token.text;
  }
}
