import type { TemplatePlace } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { atom } from "../../core/state/atom";
import { atomFamily } from "../../core/state/atomFamily";
import { storedJson } from "../../core/state/storedJson";
import type { TemplateLook } from "./templateLooks";

export interface TemplateDesign {
  readonly look: TemplateLook;
  /** What the AI writes about the design. */
  readonly explanation: string;
}

type Designs = Readonly<Record<string, TemplateDesign | undefined>>;

/** Stored until they are applied: they have cost gems, and phones may close the app at any time. */
const designs = storedJson<Designs>("ai_template_designs");

/** The design that can be applied to a template: the latest from the AI, or one that was removed. */
export const designProvider = atomFamily(({ notetypeId, ord }: TemplatePlace) => {
  const key = `${notetypeId} ${ord}`;
  return atom(
    (get) => get(designs)?.[key],
    (get, set, design: TemplateDesign | undefined) => set(designs, { ...get(designs), [key]: design }),
  );
});
