import { useState } from "react";
import { createRoot } from "react-dom/client";
import { noteField } from "../src/core/db/notetypes/AnkiNotetype";
import { ContainerProvider } from "../src/core/state/atom";
import { createContainer } from "../src/core/state/createContainer";
import { preferenceStoreProvider } from "../src/core/state/services";
import { FieldEditorItem } from "../src/features/editor/richText/FieldEditorItem";
import { memoryPreferenceStore } from "../src/platform/PreferenceStore";
import type { PageBench } from "./bench";

const sentence = "Ein <b>langer</b> Text mit vielen Wörtern, 还有中文和一个公式 ";
const text = Array.from(
  { length: 20 },
  (_, index) => `${sentence.repeat(9)}[inline]\\frac{${index}}{x^2 + 1}[/inline]. `,
).join("");

function Field() {
  const [value, setValue] = useState(text);
  const field = noteField({ name: "Front", ord: 0 });
  return <FieldEditorItem value={value} onChange={setValue} field={field} label="Front" />;
}

const nextTask = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => resolve();
    port2.postMessage(undefined);
  });

/** Returns the time for ten keys in the middle of a text, each with the layout that follows. */
async function press(field: HTMLElement) {
  field.focus();
  const words = document.createTreeWalker(field, NodeFilter.SHOW_TEXT);
  const half = (field.textContent?.length ?? 0) / 2;
  let node = words.nextNode();
  for (let length = 0; node && length < half; node = words.nextNode()) length += node.textContent!.length;
  document.getSelection()!.collapse(node, 1);
  await nextTask();
  const start = performance.now();
  for (let count = 0; count < 10; count += 1) {
    document.execCommand("insertText", false, "a");
    await nextTask();
    field.getBoundingClientRect();
  }
  return performance.now() - start;
}

async function open() {
  const place = document.body.appendChild(document.createElement("div"));
  place.style.width = "360px";
  const container = createContainer([preferenceStoreProvider.provide(memoryPreferenceStore())]);
  createRoot(place).render(
    <ContainerProvider store={container}>
      <Field />
    </ContainerProvider>,
  );
  // Formulas are rendered a moment after the text.
  await new Promise((resolve) => setTimeout(resolve, 1500));
  const editor = place.querySelector<HTMLElement>("[contenteditable=true]")!;
  if (editor.querySelectorAll(".katex").length < 20) throw new Error("The formulas were not rendered");
  const bare = document.body.appendChild(editor.cloneNode(true) as HTMLElement);
  bare.style.width = "360px";
  return { editor, bare };
}

let stage: ReturnType<typeof open> | undefined;

async function pressKeys(where: "editor" | "bare"): Promise<number> {
  stage ??= open();
  return press((await stage)[where]);
}

export const typingBenches: readonly PageBench[] = [
  {
    name: "editor: ten keys in a text of 10,000 characters",
    app: () => pressKeys("editor"),
    floor: () => pressKeys("bare"),
    rounds: 21,
  },
];
