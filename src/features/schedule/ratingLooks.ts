import type { Text } from "../../core/text/Text";
import { Rating } from "./Rating";

interface RatingLook {
  label: Text;
  /** For bars and marks. */
  colour: string;
  /** For buttons, in the colours of the theme. */
  button: string;
}

export const ratingLooks: Readonly<Record<Rating, RatingLook>> = {
  [Rating.again]: {
    label: { zh: "再来", en: "Again" },
    colour: "#e11d48",
    button: "bg-danger-soft text-danger",
  },
  [Rating.hard]: {
    label: { zh: "困难", en: "Hard" },
    colour: "#d97706",
    button: "bg-warning-soft text-warning",
  },
  [Rating.good]: {
    label: { zh: "良好", en: "Good" },
    colour: "#16a34a",
    button: "bg-success-soft text-success",
  },
  [Rating.easy]: {
    label: { zh: "容易", en: "Easy" },
    colour: "#2563eb",
    button: "bg-brand-soft text-brand",
  },
};
