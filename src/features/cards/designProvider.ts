import type { TemplatePlace } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { atom } from "../../core/state/atom";
import { keyed } from "../../core/state/keyed";
import { storedJson } from "../../core/state/storedJson";
import type { TemplateLook } from "./templateLooks";

export interface TemplateDesign {
  readonly look: TemplateLook;
  /** What the AI says about it. */
  readonly explanation: string;
}

type Designs = Readonly<Record<string, TemplateDesign | undefined>>;

/** They lie on the device until they are applied: they have cost gems, and phones close apps as they please. */
const designs = storedJson<Designs>("ai_template_designs");

/** The look that waits to be put over a template: the newest that AI made, or one that was taken off. */
export const designProvider = keyed(({ notetypeId, ord }: TemplatePlace) => {
  const key = `${notetypeId} ${ord}`;
  return atom(
    (get) => get(designs)?.[key],
    (get, set, design: TemplateDesign | undefined) => set(designs, { ...get(designs), [key]: design }),
  );
});
