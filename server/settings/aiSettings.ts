/** The value of AI_URL for the built-in simulated model, whose answers are scripted. */
export const scriptedModel = "scripted";

export interface AiServiceSettings {
  /** The address of the service, or `scripted`. */
  readonly url: string;
  readonly key: string | undefined;
  readonly model: string;
}

export function readAiService(environment: NodeJS.ProcessEnv): AiServiceSettings | undefined {
  const url = environment.AI_URL;
  if (!url) return undefined;
  if (url !== scriptedModel && (!/^https?:\/\//.test(url) || !URL.canParse(url))) {
    throw new Error(
      "AI_URL must be a whole address, such as https://example.org/v1/chat/completions, or scripted",
    );
  }
  return { url, key: environment.AI_KEY?.trim() || undefined, model: environment.AI_MODEL || "default" };
}
