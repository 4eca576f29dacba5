import { atom } from "../../../core/state/atom";
import { keyed } from "../../../core/state/keyed";
import { storedSetting } from "../../../core/state/storedSetting";
import type { TemplateDesign } from "./designTemplate";

type Designs = Readonly<Record<string, TemplateDesign | undefined>>;

const key = "ai_template_designs";

/** They lie on the device until they are applied: they have cost gems, and phones close apps as they please. */
const designs = storedSetting<Designs>({
  read: (store) => {
    try {
      return JSON.parse(store.getString(key) ?? "{}");
    } catch {
      return {};
    }
  },
  write: (store, designs) => store.set(key, JSON.stringify(designs)),
});

/** The newest design for a template that has not been applied. */
export const designProvider = keyed((template: string) =>
  atom(
    (get) => get(designs)[template],
    (get, set, design: TemplateDesign | undefined) => set(designs, { ...get(designs), [template]: design }),
  ),
);
