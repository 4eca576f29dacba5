import type { AnkiNotetype, AnkiTemplate } from "../../../core/db/notetypes/AnkiNotetype";
import type { TemplatePlace } from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { beautifyTemplate } from "../../../core/net/contract/ai";
import { atom } from "../../../core/state/atom";
import { screenLanguageProvider } from "../../../core/state/effectiveLocaleProvider";
import type { Text } from "../../../core/text/Text";
import { validateTemplate } from "../../../core/text/validateTemplate";
import type { TemplateDesign } from "../../cards/designProvider";
import type { TemplateLook } from "../../cards/templateLooks";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import { sampleOf } from "../AiNote";
import type { AnswerTarget } from "../pendingRequests";
import { requestAiWork } from "../requestAiWork";
import { texts } from "./texts";

export const designTargetOf = ({ notetypeId, ord }: TemplatePlace): AnswerTarget => ({
  for: `design ${notetypeId} ${ord}`,
});

interface DesignRequest {
  readonly notetype: AnkiNotetype;
  readonly template: AnkiTemplate;
  /** The field texts of a note, which show the AI what the cards are about. */
  readonly sample: readonly string[];
  readonly signal: AbortSignal;
  /** Only fetches a design that was requested earlier. */
  readonly isAgain?: boolean;
}

/** Asks the AI to redesign a card template. Returns the design, or why it cannot be used. */
export const designTemplate = atom(
  null,
  async (get, set, request: DesignRequest): Promise<TemplateDesign | Text> => {
    const { notetype, template, sample, signal, isAgain } = request;
    const target = designTargetOf({ notetypeId: notetype.id, ord: template.ord });
    const language = get(screenLanguageProvider);
    const { qfmt: current_qfmt, afmt: current_afmt } = template;
    const fieldNames = notetype.flds.map(({ name }) => name);
    const sampleFields = fieldNames.flatMap((name, index) =>
      sample[index] ? [[name, sampleOf(sample[index])] as const] : [],
    );
    const { qfmt, afmt, css, explanation } = await requestAiWork(
      { get, set },
      beautifyTemplate,
      {
        notetype_name: notetypeDisplayName(notetype)[language],
        field_names: fieldNames,
        current_qfmt,
        current_afmt,
        sample_card: Object.fromEntries(sampleFields),
        language,
      },
      // The sample is the card on screen, and may be another one when the learner tries again.
      { signal, target, isAgain, identity: [notetype.id, template.ord, current_qfmt, current_afmt] },
    );
    const look = { qfmt, afmt, css, usesWebView: true };
    return findDesignProblem(look, { notetype, template }) ?? { look, explanation };
  },
);

/** Returns why a design cannot replace the template, or `undefined` if it can. */
export function findDesignProblem(
  look: Pick<TemplateLook, "qfmt" | "afmt">,
  { notetype, template }: Pick<DesignRequest, "notetype" | "template">,
): Text | undefined {
  const fieldNames = notetype.flds.map(({ name }) => name);
  const problem = validateTemplate({ ...look, fieldNames, before: template });
  if (!problem) return undefined;
  if (problem.kind === "unknownFields") return texts.unknownFields(problem.names.join(", "));
  return problem.kind === "lostFilter" ? texts.lostFilter(problem.name) : texts[problem.kind];
}
