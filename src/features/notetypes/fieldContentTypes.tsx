import type { ReactNode } from "react";
import ArticleIcon from "~icons/material-symbols/article-outline-rounded";
import AudioIcon from "~icons/material-symbols/audio-file-outline-rounded";
import CropIcon from "~icons/material-symbols/crop-free-rounded";
import DrawIcon from "~icons/material-symbols/draw-outline-rounded";
import RichTextIcon from "~icons/material-symbols/format-color-text-rounded";
import FunctionsIcon from "~icons/material-symbols/functions-rounded";
import ImageIcon from "~icons/material-symbols/image-outline-rounded";
import QuizIcon from "~icons/material-symbols/quiz-outline-rounded";
import VoiceIcon from "~icons/material-symbols/record-voice-over-outline-rounded";
import TerminalIcon from "~icons/material-symbols/terminal-rounded";
import TextIcon from "~icons/material-symbols/text-fields-rounded";
import VideoIcon from "~icons/material-symbols/videocam-outline-rounded";
import type { FieldContentType } from "../../core/db/notetypes/AnkiNotetype";
import type { Text } from "../../core/text/Text";

/** The content types of fields, with their labels. */
export const fieldContentTypes: Readonly<Record<FieldContentType, { label: Text; icon: ReactNode }>> = {
  richText: { label: { zh: "富文本", en: "Rich Text" }, icon: <RichTextIcon /> },
  plainText: { label: { zh: "纯文本", en: "Plain Text" }, icon: <TextIcon /> },
  markdown: { label: { zh: "Markdown", en: "Markdown" }, icon: <ArticleIcon /> },
  image: { label: { zh: "图片", en: "Image" }, icon: <ImageIcon /> },
  audio: { label: { zh: "音频", en: "Audio" }, icon: <AudioIcon /> },
  video: { label: { zh: "视频", en: "Video" }, icon: <VideoIcon /> },
  imageOcclusion: { label: { zh: "图片遮罩", en: "Image Mask" }, icon: <CropIcon /> },
  latex: { label: { zh: "数学公式", en: "Formula" }, icon: <FunctionsIcon /> },
  code: { label: { zh: "代码片段", en: "Code" }, icon: <TerminalIcon /> },
  drawing: { label: { zh: "手写涂鸦", en: "Drawing" }, icon: <DrawIcon /> },
  phonetic: { label: { zh: "音标注音", en: "Phonetic" }, icon: <VoiceIcon /> },
  cloze: { label: { zh: "挖空交互", en: "Blanks" }, icon: <QuizIcon /> },
};

/** The types that the card editor and the cards support. Imported fields may have others. */
export const offeredContentTypes: readonly FieldContentType[] = [
  "richText",
  "plainText",
  "image",
  "audio",
  "latex",
  "code",
];
