import { expect, it } from "vitest";
import { createContainer } from "../../../core/state/createContainer";
import { preferenceStoreProvider } from "../../../core/state/services";
import { memoryPreferenceStore } from "../../../platform/PreferenceStore";
import { documentProvider } from "../documents/documentProvider";
import { type DocumentChunk, newDocument } from "../documents/LearnerDocument";
import { cardSourceProvider, holdsText } from "./cardSource";
import { isTextLeftOutProvider, type SourceMode, sourceModeProvider, typedTextProvider } from "./sourceTexts";

const aChunk = (content: string, id: number) =>
  ({ id, index: id, title: "", chapter_breadcrumb: "", content, is_pruned: false }) as DocumentChunk;

function aPage({ typed, chunks, mode = "document" }: { typed: string; chunks: string[]; mode?: SourceMode }) {
  const container = createContainer([preferenceStoreProvider.provide(memoryPreferenceStore())]);
  container.set(documentProvider, newDocument({ name: "", owner: 0, id: 1, chunks: chunks.map(aChunk) }));
  container.set(typedTextProvider, typed);
  container.set(sourceModeProvider, mode);
  return { container, source: () => container.get(cardSourceProvider) };
}

it("adds the typed text to a document, unless the learner leaves it out", () => {
  const { container, source } = aPage({ typed: " C\n", chunks: ["A", "B"] });
  const { text } = source();
  expect(text).toBe("A\n\nB\n\n--- User Supplemental Text ---\nC");
  expect(["C", "B", ""].map((part) => holdsText(text, part))).toEqual([true, false, false]);
  container.set(isTextLeftOutProvider, true);
  expect(source().text).toBe("A\n\nB");
  // A new text is included again.
  container.set(typedTextProvider, "");
  container.set(typedTextProvider, "D");
  expect(source().text).toContain("D");
});

it.each([
  ["uses fewer chunks beside a long text", 3000, { now: 2, left: 2, hasText: true }],
  ["uses at least one chunk", 14_000, { now: 1, left: 3, hasText: true }],
  ["leaves out a text beside which no chunk would fit", 19_000, { now: 4, left: 0, hasText: false }],
])("%s", (_what, length, expected) => {
  const { source } = aPage({ typed: "x".repeat(length), chunks: Array(4).fill("y".repeat(1500)) });
  const { chunks, left, hasText } = source();
  expect({ now: chunks.length, left, hasText }).toEqual(expected);
});

it("ignores the document in text mode", () => {
  expect(aPage({ typed: "C", chunks: ["A"], mode: "text" }).source()).toMatchObject({
    text: "C",
    chunks: [],
  });
});
