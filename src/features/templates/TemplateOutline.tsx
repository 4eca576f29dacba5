import { useMemo } from "react";
import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import { replaceTags, withoutScripts } from "../../core/text/html";
import { classes } from "../../core/ui/classes";
import { useText } from "../../core/ui/useText";
import { fieldLabel } from "../notetypes/fieldDisplayLabel";
import { templateWords } from "../notetypes/notetypeDisplayName";
import { parseTemplateNodes, type TemplateNode } from "./TemplateNode";
import { filterLooks } from "./templateFilters";
import { variableLabel } from "./templateVariables";

/** Summarizes one side of a card: its text and its fields. */
export function TemplateOutline({ template, notetype }: { template: string; notetype: AnkiNotetype }) {
  const nodes = useMemo(
    () =>
      parseTemplateNodes(
        withoutScripts(template),
        notetype.flds.map((field) => field.name),
      ),
    [template, notetype],
  );
  return <OutlineNodes nodes={nodes} notetype={notetype} />;
}

function OutlineNodes({ nodes, notetype }: { nodes: readonly TemplateNode[]; notetype: AnkiNotetype }) {
  return nodes.map((node) => <OutlineNode key={node.id} node={node} notetype={notetype} />);
}

function OutlineNode({ node, notetype }: { node: TemplateNode; notetype: AnkiNotetype }) {
  const say = useText();
  switch (node.kind) {
    case "text":
      return ` ${replaceTags(say(templateWords(node.text)), "").trim()} `;
    case "locked":
      return <Tag>{node.source.replace(/^\{\{\s*|\s*\}\}$/g, "")}</Tag>;
    case "variable":
      return <Tag>{say(variableLabel(node.name))}</Tag>;
    case "field":
      return (
        <Tag isField>
          {node.filter && (
            <span className="mr-0.5 inline-block align-[-0.125em]">{filterLooks[node.filter].icon}</span>
          )}
          {say(fieldLabel(notetype, node.name))}
        </Tag>
      );
    case "condition":
      return (
        <>
          <Tag>
            {node.condition === "empty" ? "^" : "#"}
            {say(fieldLabel(notetype, node.name))}
          </Tag>
          <OutlineNodes nodes={node.children} notetype={notetype} />
        </>
      );
  }
}

function Tag({ isField, children }: { isField?: boolean; children: React.ReactNode }) {
  return (
    <span
      className={classes(
        "mx-0.5 rounded-md px-1.5 py-px font-semibold",
        isField ? "bg-brand-soft text-brand" : "bg-raised text-muted",
      )}
    >
      {children}
    </span>
  );
}
