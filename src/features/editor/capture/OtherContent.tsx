import { stripHtmlToSummary } from "../../../core/text/stripHtmlToSummary";
import { useText } from "../../../core/ui/useText";
import { texts } from "./texts";

/** Shows text in a field for pictures or sounds. The editor cannot change it, but keeps it. */
export function OtherContent({ html }: { html: string }) {
  const say = useText();
  const text = stripHtmlToSummary(html);
  return text && <p className="line-clamp-2 px-1 text-muted text-sm">{say(texts.alsoInField(text))}</p>;
}
