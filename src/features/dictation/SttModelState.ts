import type { Text } from "../../core/text/Text";
import type { VoiceModel } from "./sttModels";
import { failureTexts, stageTexts, texts } from "./texts";

type SttDownloadStage = "preparing" | "downloading" | "waiting" | "verifying" | "cancelled" | "failed";

export type SttFailure =
  "manifestLoad" | "noModel" | "engineInit" | "modelCorrupted" | "download" | "storageFull";

/** The available voice models, and the state of the installed and downloading ones. */
export interface SttModelState {
  /** The browser's own models come first, then those of the server. */
  readonly models: readonly VoiceModel[];
  /** The server's list is being loaded. */
  readonly isFetching: boolean;
  readonly defaultCode: string;
  readonly activeCode?: string;
  /** Downloaded models, including those that the server no longer lists. */
  readonly installedCodes: ReadonlySet<string>;
  readonly downloadingCode?: string;
  /** From 0 to 1. Stays 0 if the server sends no size. */
  readonly progress: number;
  readonly stage: SttDownloadStage;
  readonly receivedBytes: number;
  readonly totalBytes: number;
  /** Why a download has failed, or why the installed model cannot be used. */
  readonly failure?: SttFailure;
}

export const initialSttState: SttModelState = {
  models: [],
  isFetching: false,
  defaultCode: "",
  installedCodes: new Set(),
  progress: 0,
  stage: "preparing",
  receivedBytes: 0,
  totalBytes: 0,
};

export const sttDownloadStageText = ({ stage }: SttModelState): Text => stageTexts[stage];

export const sttFailureText = ({ failure }: SttModelState): Text | undefined =>
  failure && failureTexts[failure];

const megabytes = (bytes: number) => (bytes / 1024 / 1024).toFixed(1);

export function sttDownloadProgressText({ receivedBytes, totalBytes, progress }: SttModelState): Text {
  if (receivedBytes < 1) return texts.preparing;
  const received = megabytes(receivedBytes);
  if (totalBytes < 1) return texts.unknownSize(received);
  const text = `${received} / ${megabytes(totalBytes)} MB (${Math.round(progress * 100)}%)`;
  return { zh: text, en: text };
}
