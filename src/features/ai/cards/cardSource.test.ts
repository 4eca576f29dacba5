import { expect, it } from "vitest";
import { createContainer } from "../../../core/state/createContainer";
import { preferenceStoreProvider } from "../../../core/state/services";
import { memoryPreferenceStore } from "../../../platform/PreferenceStore";
import { documentProvider } from "../documents/documentProvider";
import { type DocumentChunk, newDocument } from "../documents/LearnerDocument";
import { cardSourceProvider, holdsText } from "./cardSource";
import { isTextLeftOutProvider, type SourceMode, sourceModeProvider, typedTextProvider } from "./sourceTexts";

const createChunk = (content: string, id: number) =>
  ({ id, index: id, title: "", chapter_breadcrumb: "", content, is_pruned: false }) as DocumentChunk;

function openPage({
  typedText,
  chunks,
  mode = "document",
}: {
  typedText: string;
  chunks: string[];
  mode?: SourceMode;
}) {
  const container = createContainer([preferenceStoreProvider.provide(memoryPreferenceStore())]);
  container.set(
    documentProvider,
    newDocument({ name: "", owner: 0, id: 1, chunks: chunks.map(createChunk) }),
  );
  container.set(typedTextProvider, typedText);
  container.set(sourceModeProvider, mode);
  return { container, readSource: () => container.get(cardSourceProvider) };
}

it("adds the typed text to a document, unless the learner leaves it out", () => {
  const { container, readSource } = openPage({ typedText: " C\n", chunks: ["A", "B"] });
  const { text } = readSource();
  expect(text).toBe("A\n\nB\n\n--- User Supplemental Text ---\nC");
  expect(["C", "B", ""].map((part) => holdsText(text, part))).toEqual([true, false, false]);
  container.set(isTextLeftOutProvider, true);
  expect(readSource().text).toBe("A\n\nB");
  // A new text is included again.
  container.set(typedTextProvider, "");
  container.set(typedTextProvider, "D");
  expect(readSource().text).toContain("D");
});

it.each([
  ["uses fewer chunks beside a long text", 3000, { now: 2, left: 2, hasText: true }],
  ["uses at least one chunk", 14_000, { now: 1, left: 3, hasText: true }],
  ["leaves out a text beside which no chunk would fit", 19_000, { now: 4, left: 0, hasText: false }],
])("%s", (_what, length, expected) => {
  const { readSource } = openPage({ typedText: "x".repeat(length), chunks: Array(4).fill("y".repeat(1500)) });
  const { chunks, left, hasText } = readSource();
  expect({ now: chunks.length, left, hasText }).toEqual(expected);
});

it("ignores the document in text mode", () => {
  expect(openPage({ typedText: "C", chunks: ["A"], mode: "text" }).readSource()).toMatchObject({
    text: "C",
    chunks: [],
  });
});
