import type { ComponentType, SVGProps } from "react";
import BalanceIcon from "~icons/material-symbols/balance-rounded";
import FlameIcon from "~icons/material-symbols/local-fire-department-rounded";
import FlowerIcon from "~icons/material-symbols/local-florist-rounded";
import type { Text } from "../../../../core/text/Text";

export interface ConfidenceLevel {
  readonly level: 1 | 2 | 3;
  readonly label: Text;
  readonly Icon: ComponentType<SVGProps<SVGSVGElement>>;
  readonly colour: string;
}

/** The possible bets: how sure a player is to know the question. */
export const confidenceLevels: readonly ConfidenceLevel[] = [
  { level: 1, label: { zh: "试探", en: "A guess" }, Icon: FlowerIcon, colour: "#60a5fa" },
  { level: 2, label: { zh: "笃定", en: "Quite sure" }, Icon: BalanceIcon, colour: "#fbbf24" },
  { level: 3, label: { zh: "确信", en: "Certain" }, Icon: FlameIcon, colour: "#fb7185" },
];
