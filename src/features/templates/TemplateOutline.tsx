import { useMemo } from "react";
import { replaceTags } from "../../core/text/html";
import { classes } from "../../core/ui/classes";
import { parseTemplateNodes, type TemplateNode } from "./TemplateNode";
import { filterLooks } from "./templateFilters";

/** One side of a card in a line or two: its words, and what is filled in. */
export function TemplateOutline({
  template,
  fieldNames,
}: {
  template: string;
  fieldNames: readonly string[];
}) {
  const nodes = useMemo(() => parseTemplateNodes(template, fieldNames), [template, fieldNames]);
  return <OutlineNodes nodes={nodes} />;
}

function OutlineNodes({ nodes }: { nodes: readonly TemplateNode[] }) {
  return nodes.map((node) => <OutlineNode key={node.id} node={node} />);
}

function OutlineNode({ node }: { node: TemplateNode }) {
  switch (node.kind) {
    case "text":
      return ` ${replaceTags(node.text, "").trim()} `;
    case "locked":
      return <Tag>{node.source.replace(/^\{\{\s*|\s*\}\}$/g, "")}</Tag>;
    case "variable":
      return <Tag>{node.name}</Tag>;
    case "field":
      return (
        <Tag isField>
          {node.filter && (
            <span className="mr-0.5 inline-block align-[-0.125em]">{filterLooks[node.filter].icon}</span>
          )}
          {node.name}
        </Tag>
      );
    case "condition":
      return (
        <>
          <Tag>
            {node.condition === "empty" ? "^" : "#"}
            {node.name}
          </Tag>
          <OutlineNodes nodes={node.children} />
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
