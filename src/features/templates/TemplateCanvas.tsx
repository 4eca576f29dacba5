import type { ReactNode } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import { moved } from "../../core/text/moved";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { ReorderableList } from "../../core/ui/widgets/ReorderableList";
import { showTemplateTagSheet } from "./FieldModifierBottomSheet";
import { blockName, TemplateBlock } from "./TemplateBlock";
import {
  type ConditionNode,
  composedNodes,
  type FieldNode,
  isDelimiterNode,
  type TemplateNode,
  withInserted,
} from "./TemplateNode";
import type { TemplateContext } from "./templateContext";
import { texts } from "./texts";

interface TemplateCanvasProps {
  nodes: readonly TemplateNode[];
  context: TemplateContext;
  onChange: (nodes: readonly TemplateNode[]) => void;
  /** Called while a block is dragged, with the blocks in their current order. */
  onHold: (nodes: readonly TemplateNode[]) => void;
  /** The template is read-only. */
  isLocked: boolean;
}

/** Edits one side of a card as blocks. */
export function TemplateCanvas({ nodes, context, onChange, onHold, isLocked }: TemplateCanvasProps) {
  const say = useText();
  const navigator = useNavigator();
  const blocks = nodes.filter((node) => !isGap(node) && !isDelimiterNode(node));
  const delimiters = nodes.find(isDelimiterNode);
  const replace = (node: TemplateNode, next: TemplateNode) =>
    nodes.map((each) => (each === node ? next : each));

  const compose = async (start?: Parameters<typeof showTemplateTagSheet>[2]): Promise<TemplateNode[]> => {
    const template = await showTemplateTagSheet(navigator, context, start);
    const names = context.fields.map((field) => field.name);
    return template ? composedNodes(template, names) : [];
  };
  const insert = async (index: number) => {
    const added = await compose();
    if (added.length === 0) return;
    const follower = blocks[index];
    const place = follower ? nodes.indexOf(follower) : nodes.length;
    onChange(withInserted(nodes, place, added));
  };

  const replaceField = async (node: FieldNode) => {
    const next = await compose({ field: node.name, filter: node.filter });
    if (next.length > 0) onChange(nodes.flatMap((each) => (each === node ? next : [each])));
  };
  /** Replaces the field of a condition and keeps the blocks in it. */
  const replaceCondition = async (node: ConditionNode) => {
    const [next] = await compose({ field: node.name, condition: node.condition });
    if (next?.kind !== "condition" && next?.kind !== "field") return;
    const condition = next.kind === "condition" ? next.condition : "none";
    onChange(replace(node, { ...node, name: next.name, condition, source: undefined }));
  };

  const block = (node: TemplateNode, handle: ReactNode, index: number) => (
    <TemplateBlock
      node={node}
      handle={handle}
      context={context}
      isLocked={isLocked}
      onChange={(next) => onChange(replace(node, next))}
      onDelete={() => onChange(nodes.filter((each) => each !== node))}
      onReplace={() => {
        if (node.kind === "field") void replaceField(node);
        if (node.kind === "condition") void replaceCondition(node);
      }}
      onInsertAbove={() => insert(index)}
      onInsertBelow={() => insert(index + 1)}
    >
      {node.kind === "condition" && (
        <TemplateCanvas
          nodes={node.children}
          context={context}
          isLocked={isLocked}
          onChange={(children) => onChange(replace(node, { ...node, children }))}
          onHold={(children) => onHold(replace(node, { ...node, children }))}
        />
      )}
    </TemplateBlock>
  );
  return (
    <div className="flex flex-col gap-2">
      {delimiters && <TemplateBlock node={delimiters} context={context} isLocked />}
      {isLocked ? (
        blocks.map((node, index) => <div key={node.id}>{block(node, null, index)}</div>)
      ) : (
        <ReorderableList
          items={blocks}
          keyOf={(node) => node.id}
          nameOf={(node) => say(blockName(node, context))}
          onMove={(from, to) => onChange(withMovedBlock(nodes, blocks, from, to))}
          onHold={(from, to) => onHold(withMovedBlock(nodes, blocks, from, to))}
          className="flex flex-col gap-2"
        >
          {block}
        </ReorderableList>
      )}
      {!isLocked && (
        <Button
          kind="secondary"
          wide
          icon={<AddIcon />}
          onClick={() => insert(blocks.length)}
          className="border border-brand/30 border-dashed text-sm"
        >
          {say(texts.addBlock)}
        </Button>
      )}
    </div>
  );
}

const isGap = (node: TemplateNode) => node.kind === "text" && node.isGap;

/** Moves a block together with the white space after it. */
function withMovedBlock(
  nodes: readonly TemplateNode[],
  blocks: readonly TemplateNode[],
  from: number,
  to: number,
): TemplateNode[] {
  const starts = blocks.map((block) => nodes.indexOf(block));
  const parts = starts.map((start, index) => nodes.slice(start, starts[index + 1]));
  return [...nodes.slice(0, starts[0]), ...moved(parts, from, to).flat()];
}
