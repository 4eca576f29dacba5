import { atom } from "../../../core/state/atom";
import { keyed } from "../../../core/state/keyed";
import { storedJson } from "../../../core/state/storedJson";
import type { TemplateDesign } from "./designTemplate";

type Designs = Readonly<Record<string, TemplateDesign | undefined>>;

/** They lie on the device until they are applied: they have cost gems, and phones close apps as they please. */
const designs = storedJson<Designs>("ai_template_designs");

/** The newest design for a template that has not been applied. */
export const designProvider = keyed((template: string) =>
  atom(
    (get) => get(designs)?.[template],
    (get, set, design: TemplateDesign | undefined) => set(designs, { ...get(designs), [template]: design }),
  ),
);
