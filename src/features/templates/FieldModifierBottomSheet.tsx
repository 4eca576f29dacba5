import { type ReactNode, useState } from "react";
import { classes } from "../../core/ui/classes";
import { commonTexts } from "../../core/ui/commonTexts";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { ChoiceChip } from "../../core/ui/widgets/Chip";
import { SegmentedSwitch } from "../../core/ui/widgets/SegmentedSwitch";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { fieldContentTypes } from "../notetypes/fieldContentTypes";
import type { TemplateConditionKind, TemplateFilter } from "./TemplateNode";
import type { TemplateContext } from "./templateContext";
import { conditionLooks, filterLooks, filtersFor } from "./templateFilters";
import { templateLayouts, templateVariables } from "./templateVariables";
import { texts } from "./texts";

type TagTab = "fields" | "variables" | "layouts";

interface TagStart {
  tab?: TagTab;
  field?: string;
  filter?: TemplateFilter;
  /** For changing a condition: the learner only picks its field and kind. */
  condition?: TemplateConditionKind;
}

/** Lets the learner compose a tag to insert into a template. Returns `undefined` if they cancel. */
export const showTemplateTagSheet = (navigator: Navigator, context: TemplateContext, start: TagStart = {}) =>
  navigator.showSheet<string>((close) => (
    <FieldModifierBottomSheet context={context} start={start} onInsert={close} />
  ));

interface FieldModifierBottomSheetProps {
  context: TemplateContext;
  start: TagStart;
  onInsert: (template: string) => void;
}

function FieldModifierBottomSheet({ context, start, onInsert }: FieldModifierBottomSheetProps) {
  const say = useText();
  const { fields, isFront } = context;
  const [tab, setTab] = useState<TagTab>(start.tab ?? "fields");
  const [fieldName, setFieldName] = useState(start.field);
  const [chosenFilter, setFilter] = useState<TemplateFilter>(start.filter ?? "");
  const [condition, setCondition] = useState<TemplateConditionKind>(start.condition ?? "none");
  const [variable, setVariable] = useState<string>();
  const [layout, setLayout] = useState(templateLayouts[0]!.key);

  const originalFilter = fieldName === start.field ? start.filter : undefined;
  const filters = filtersFor({ name: fieldName, filter: originalFilter }, context);
  const filter = filters.includes(chosenFilter) ? chosenFilter : filters[0]!;

  const composeTag = (): string | undefined => {
    if (tab === "variables") return variable && `{{${variable}}}`;
    if (tab === "layouts") return say(templateLayouts.find(({ key }) => key === layout)!.text);
    if (fieldName === undefined) return undefined;
    const tag = `{{${filter && `${filter}:`}${fieldName}}}`;
    if (condition === "none") return tag;
    return `{{${condition === "empty" ? "^" : "#"}${fieldName}}}${tag}{{/${fieldName}}}`;
  };
  const result = composeTag();
  const isForCondition = start.condition !== undefined;

  return (
    <Sheet
      title={say(texts.whatToInsert)}
      footer={
        <Button wide disabled={!result} onClick={() => result && onInsert(result)}>
          {say(commonTexts.confirm)}
        </Button>
      }
    >
      {!isForCondition && (
        <SegmentedSwitch
          label={say(texts.whatToInsert)}
          options={[
            { value: "fields", label: say(texts.fieldsTab) },
            { value: "variables", label: say(texts.variablesTab) },
            { value: "layouts", label: say(texts.layoutsTab) },
          ]}
          value={tab}
          onChange={setTab}
        />
      )}
      <div className={classes("flex flex-col gap-4", !isForCondition && "mt-4 min-h-[42dvh]")}>
        {tab === "fields" && (
          <>
            <Part title={say(texts.selectField)}>
              <div className="flex flex-wrap gap-2">
                {fields.map(({ name, formatConfig }) => (
                  <ChoiceChip
                    key={name}
                    icon={fieldContentTypes[formatConfig.contentType].icon}
                    selected={name === fieldName}
                    onTap={() => setFieldName(name)}
                  >
                    {say(context.labelOf(name))}
                  </ChoiceChip>
                ))}
              </div>
            </Part>
            <Part title={say(texts.displayTiming)}>
              <SegmentedSwitch
                label={say(texts.displayTiming)}
                options={(["none", "notEmpty", "empty"] as const).map((value) => ({
                  value,
                  label: say(conditionLooks[value].title),
                }))}
                value={condition}
                onChange={setCondition}
              />
            </Part>
            {!isForCondition && (
              <Part title={say(texts.displayEffect)}>
                <div className="grid grid-cols-2 gap-2">
                  {filters.map((word, index) => (
                    <ChoiceTile
                      key={word}
                      icon={filterLooks[word].icon}
                      title={say(filterLooks[word].title)}
                      word={word && `${word}:`}
                      description={say(filterLooks[word].explanation)}
                      selected={word === filter}
                      onTap={() => setFilter(word)}
                      wide={filters.length % 2 === 1 && index === 0}
                    />
                  ))}
                </div>
              </Part>
            )}
          </>
        )}
        {tab === "variables" && (
          <div className="grid grid-cols-2 gap-2">
            {templateVariables.map(({ name, label, description, icon }, index) => {
              const isOff = isFront && name === "FrontSide";
              return (
                <ChoiceTile
                  key={name}
                  icon={icon}
                  title={say(label)}
                  word={name}
                  description={say(description) + (isOff ? say(texts.onlyOnBack) : "")}
                  selected={name === variable}
                  disabled={isOff}
                  onTap={() => setVariable(name === variable ? undefined : name)}
                  wide={index === 0}
                />
              );
            })}
          </div>
        )}
        {tab === "layouts" && (
          <Part title={say(texts.commonLayouts)}>
            <div className="flex flex-col gap-2">
              {templateLayouts.map(({ key, title, description, icon }) => (
                <ChoiceTile
                  key={key}
                  icon={icon}
                  title={say(title)}
                  description={say(description)}
                  selected={key === layout}
                  onTap={() => setLayout(key)}
                />
              ))}
            </div>
          </Part>
        )}
      </div>
    </Sheet>
  );
}

function Part({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section>
      <h3 className="mb-2 px-1 font-bold text-muted text-sm">{title}</h3>
      {children}
    </section>
  );
}

interface ChoiceTileProps {
  icon: ReactNode;
  title: string;
  /** The word that the template contains. */
  word?: string;
  description: string;
  selected: boolean;
  disabled?: boolean;
  wide?: boolean;
  onTap: () => void;
}

function ChoiceTile({ icon, title, word, description, selected, disabled, wide, onTap }: ChoiceTileProps) {
  return (
    <button
      type="button"
      aria-pressed={selected}
      disabled={disabled}
      onClick={onTap}
      className={classes(
        "flex min-w-0 items-start gap-2.5 rounded-2xl border p-3 text-left transition duration-150 active:scale-98 disabled:opacity-45",
        selected ? "border-brand bg-brand-soft" : "border-line/70 bg-surface",
        wide && "col-span-2",
      )}
    >
      <span aria-hidden className={classes("mt-0.5 text-lg", selected ? "text-brand" : "text-muted")}>
        {icon}
      </span>
      <span className="min-w-0">
        <span className="block font-bold text-sm">
          {title} {word && <code className="font-mono font-normal text-muted text-xs">{word}</code>}
        </span>
        <span className="mt-0.5 block text-muted text-xs">{description}</span>
      </span>
    </button>
  );
}
