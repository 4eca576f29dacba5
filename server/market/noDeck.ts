import { notFound } from "../core/Refusal";

export const noDeck = () => notFound({ zh: "该卡包已下架", en: "This deck is no longer available" });
