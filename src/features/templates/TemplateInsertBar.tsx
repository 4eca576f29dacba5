import AddIcon from "~icons/material-symbols/add-rounded";
import VariableIcon from "~icons/material-symbols/data-object-rounded";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { ChipRow, ChoiceChip } from "../../core/ui/widgets/Chip";
import { fieldContentTypes } from "../notetypes/fieldContentTypes";
import { showTemplateTagSheet } from "./FieldModifierBottomSheet";
import { composedNodes, type TemplateNode } from "./TemplateNode";
import type { TemplateContext } from "./templateContext";
import { texts } from "./texts";

interface TemplateInsertBarProps {
  context: TemplateContext;
  onInsert: (nodes: readonly TemplateNode[]) => void;
}

/** Buttons that add a field of the note type to the end of a card side. */
export function TemplateInsertBar({ context, onInsert }: TemplateInsertBarProps) {
  const say = useText();
  const navigator = useNavigator();
  const { fields } = context;
  const insert = async (start: Parameters<typeof showTemplateTagSheet>[2]) => {
    const template = await showTemplateTagSheet(navigator, context, start);
    if (template)
      onInsert(
        composedNodes(
          template,
          fields.map((field) => field.name),
        ),
      );
  };
  return (
    <ChipRow>
      {fields.map(({ name, formatConfig }) => (
        <ChoiceChip
          key={name}
          icon={fieldContentTypes[formatConfig.contentType].icon}
          selected={false}
          onTap={() => insert({ field: name })}
        >
          {say(context.labelOf(name))}
        </ChoiceChip>
      ))}
      <ChoiceChip icon={<VariableIcon />} selected={false} onTap={() => insert({ tab: "variables" })}>
        {say(texts.specialVariables)}
      </ChoiceChip>
      <ChoiceChip icon={<AddIcon />} selected={false} onTap={() => insert({ tab: "layouts" })}>
        {say(texts.layoutsTab)}
      </ChoiceChip>
    </ChipRow>
  );
}
