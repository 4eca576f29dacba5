import { type ReactNode, useState } from "react";
import BranchIcon from "~icons/material-symbols/alt-route-rounded";
import BelowIcon from "~icons/material-symbols/arrow-downward-rounded";
import AboveIcon from "~icons/material-symbols/arrow-upward-rounded";
import ClearIcon from "~icons/material-symbols/close-rounded";
import VariableIcon from "~icons/material-symbols/data-object-rounded";
import DeleteIcon from "~icons/material-symbols/delete-outline-rounded";
import DividerIcon from "~icons/material-symbols/horizontal-rule-rounded";
import LockIcon from "~icons/material-symbols/lock-outline";
import MoreIcon from "~icons/material-symbols/more-vert";
import TextIcon from "~icons/material-symbols/notes-rounded";
import type { Text } from "../../core/text/Text";
import { classes } from "../../core/ui/classes";
import { commonTexts } from "../../core/ui/commonTexts";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { Row } from "../../core/ui/widgets/Row";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { fieldContentTypes } from "../notetypes/fieldContentTypes";
import { templateWords } from "../notetypes/notetypeDisplayName";
import type { TemplateNode, TextNode } from "./TemplateNode";
import type { TemplateContext } from "./templateContext";
import { conditionLooks, filterLooks, filtersFor } from "./templateFilters";
import { templateVariables, variableLabel } from "./templateVariables";
import { texts } from "./texts";

interface TemplateBlockProps {
  node: TemplateNode;
  context: TemplateContext;
  isLocked: boolean;
  handle?: ReactNode;
  onChange?: (node: TemplateNode) => void;
  onDelete?: () => void;
  /** Replaces the field, or the field of a condition. */
  onReplace?: () => void;
  onInsertAbove?: () => void;
  onInsertBelow?: () => void;
  /** The blocks within a condition. */
  children?: ReactNode;
}

/** A block of a card side, with its controls. */
export function TemplateBlock({
  node,
  context,
  isLocked,
  handle,
  onChange = () => {},
  onDelete,
  onReplace,
  onInsertAbove,
  onInsertBelow,
  children,
}: TemplateBlockProps) {
  const say = useText();
  const navigator = useNavigator();
  const name = say(blockName(node, context));
  const openMenu = async () => {
    const run = await navigator.showSheet<() => void>((close) => (
      <Sheet title={name}>
        <div className="-mx-4">
          <Row
            icon={<AboveIcon />}
            title={say(texts.insertAbove)}
            chevron={false}
            onTap={() => close(onInsertAbove)}
          />
          <Row
            icon={<BelowIcon />}
            title={say(texts.insertBelow)}
            chevron={false}
            onTap={() => close(onInsertBelow)}
          />
          <Row
            icon={<DeleteIcon />}
            title={say(commonTexts.delete)}
            danger
            chevron={false}
            onTap={() => close(onDelete)}
          />
        </div>
      </Sheet>
    ));
    run?.();
  };
  const isQuiet = node.kind === "locked" || node.kind === "variable";
  return (
    <div
      className={classes(
        "rounded-2xl border border-line/70 border-l-3 bg-surface",
        node.kind === "condition" ? "border-l-amber" : isQuiet ? "border-l-muted/40" : "border-l-brand",
      )}
    >
      <div className="flex min-h-12 items-center gap-1.5 py-0.5 pl-2">
        {handle}
        <span aria-hidden className="shrink-0 text-lg text-muted">
          {blockIcon(node, context)}
        </span>
        <div className="flex min-w-0 flex-1 items-center gap-2">
          <BlockContent {...{ node, context, isLocked, onChange, onReplace, name }} />
        </div>
        {!isLocked && (
          <IconButton
            icon={<MoreIcon />}
            label={say(texts.blockActions(name))}
            onClick={openMenu}
            className="w-9 text-muted text-xl"
          />
        )}
        {isLocked && <span className="w-2" />}
      </div>
      {children && <div className="px-2 pb-2 pl-4">{children}</div>}
    </div>
  );
}

interface BlockContentProps {
  node: TemplateNode;
  context: TemplateContext;
  isLocked: boolean;
  onChange: (node: TemplateNode) => void;
  onReplace?: () => void;
  name: string;
}

function BlockContent({ node, context, isLocked, onChange, onReplace, name }: BlockContentProps) {
  const say = useText();
  const title = (
    <span
      className={classes(
        "min-w-0 flex-1 truncate font-semibold text-sm",
        node.kind === "field" && "text-brand",
      )}
    >
      {name}
    </span>
  );
  const replaceButton = (
    <button
      type="button"
      disabled={isLocked}
      onClick={onReplace}
      className="flex min-h-11 min-w-0 flex-1 items-center text-left"
    >
      {title}
    </button>
  );
  switch (node.kind) {
    case "text":
      return <TextContent node={node} name={name} isLocked={isLocked} onChange={onChange} />;
    case "locked":
      return (
        <span className="min-w-0 flex-1 py-1.5" title={say(texts.lockedHelp)}>
          <span className="block text-muted text-xs">{say(texts.locked)}</span>
          <code className="block break-all font-mono text-xs">{node.source.trim()}</code>
        </span>
      );
    case "variable":
      return title;
    case "field":
      return (
        <>
          {replaceButton}
          <Choice
            label={`${name}: ${say(texts.blockKind)}`}
            value={node.filter}
            options={filtersFor(node, context).map((value) => ({
              value,
              label: say(filterLooks[value].short),
            }))}
            disabled={isLocked}
            onChange={(filter) => onChange({ ...node, filter, source: undefined })}
          />
        </>
      );
    case "condition":
      return (
        <>
          {replaceButton}
          <Choice
            label={`${name}: ${say(texts.blockKind)}`}
            value={node.condition}
            options={(["none", "notEmpty", "empty"] as const).map((value) => ({
              value,
              label: say(conditionLooks[value].short),
            }))}
            disabled={isLocked}
            onChange={(condition) => onChange({ ...node, condition, source: undefined })}
          />
        </>
      );
  }
}

interface ChoiceProps<Value> {
  label: string;
  value: Value;
  options: readonly { value: Value; label: string }[];
  disabled: boolean;
  onChange: (value: Value) => void;
}

function Choice<Value extends string>({ label, value, options, disabled, onChange }: ChoiceProps<Value>) {
  return (
    <select
      aria-label={label}
      value={value}
      disabled={disabled || options.length < 2}
      onChange={(event) => onChange(event.target.value as Value)}
      className="h-9 max-w-[50%] shrink-0 rounded-xl border border-line/70 bg-raised/50 px-2 font-semibold text-ink text-xs outline-none focus:border-brand disabled:border-transparent disabled:text-muted disabled:opacity-100"
    >
      {options.map((option) => (
        <option key={option.value} value={option.value}>
          {option.label}
        </option>
      ))}
    </select>
  );
}

/** Returns a name for simple markup, so that the learner does not have to read HTML. */
function markerName({ text }: TextNode): Text | undefined {
  if (/^\s*<hr\b[^>]*>\s*$/i.test(text)) return texts.divider;
  return /^\s*<br\s*\/?>\s*$/i.test(text) ? texts.lineBreak : undefined;
}

interface TextContentProps {
  node: TextNode;
  name: string;
  isLocked: boolean;
  onChange: (node: TemplateNode) => void;
}

function TextContent({ node, name, isLocked, onChange }: TextContentProps) {
  const say = useText();
  const [isOpen, setOpen] = useState(!markerName(node));
  // Spaces and line breaks at both ends stay in the template, but not in the text field.
  const [[before = "", after = ""]] = useState(() =>
    [/^\s*/, /\s*$/].map((ends) => ends.exec(node.text)?.[0]),
  );
  const marker = markerName(node);
  if (!isOpen || isLocked)
    return (
      <button
        type="button"
        disabled={isLocked}
        onClick={() => setOpen(true)}
        className="min-h-11 min-w-0 flex-1 truncate text-left font-semibold text-muted text-sm"
      >
        {say(marker ?? templateWords(node.text.trim()))}
      </button>
    );
  const text = node.text.slice(before.length, node.text.length - after.length);
  const change = (typed: string) => onChange({ ...node, text: before + typed + after });
  return (
    <>
      <textarea
        aria-label={name}
        placeholder={say(texts.enterText)}
        rows={1}
        value={text}
        onChange={(event) => change(event.target.value)}
        className={classes(
          "field-sizing-content my-1.5 max-h-28 min-h-9 w-full min-w-0 resize-none rounded-xl border border-transparent bg-raised/50 px-3 py-2 text-sm outline-none focus:border-brand",
          node.text.includes("<") && "font-mono text-xs",
        )}
      />
      {text && (
        <IconButton
          icon={<ClearIcon />}
          label={say(texts.clearText)}
          // Keeps the cursor in the text field.
          onPointerDown={(event) => event.preventDefault()}
          onClick={() => change("")}
          className="-mx-2 w-9 text-muted text-xl"
        />
      )}
    </>
  );
}

function blockIcon(node: TemplateNode, { fields }: TemplateContext): ReactNode {
  switch (node.kind) {
    case "text":
      return markerName(node) ? <DividerIcon /> : <TextIcon />;
    case "field":
      return (
        node.filter
          ? filterLooks[node.filter]
          : fieldContentTypes[
              fields.find(({ name }) => name === node.name)?.formatConfig.contentType ?? "richText"
            ]
      ).icon;
    case "variable":
      return templateVariables.find(({ name }) => name === node.name)?.icon ?? <VariableIcon />;
    case "condition":
      return <BranchIcon />;
    case "locked":
      return <LockIcon />;
  }
}

/** Returns the name of a block, also for screen readers. */
export function blockName(node: TemplateNode, { labelOf }: TemplateContext): Text {
  switch (node.kind) {
    case "text":
      return markerName(node) ?? (node.text.includes("<") ? texts.html : texts.text);
    case "field":
      return node.name ? labelOf(node.name) : texts.unnamedField;
    case "variable":
      return variableLabel(node.name);
    case "condition":
      return texts.condition(labelOf(node.name));
    case "locked":
      return texts.locked;
  }
}
