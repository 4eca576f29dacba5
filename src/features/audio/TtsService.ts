import { AppLogger } from "../../core/AppLogger";
import { ApiException, networkErrorCodes } from "../../core/net/ApiException";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { service } from "../../core/state/service";
import { preferenceStoreProvider } from "../../core/state/services";
import type { PreferenceStore } from "../../platform/PreferenceStore";
import { type PlayOptions, playSound, wasInterrupted } from "../../platform/playSound";
import { deviceVoice, type SpokenText, type SystemVoice } from "../../platform/SystemVoice";
import { cutPassage } from "./cutPassage";
import { primaryLanguageSubtag } from "./languageNames";
import {
  hasChosenTtsVoice,
  loadActiveTtsVoiceName,
  loadTtsChannelMode,
  type TtsChannelMode,
} from "./speechSettings";
import {
  areRobotic,
  languageOf,
  phoneLanguageOf,
  rememberVoices,
  type SynthesizeSpeech,
  serverSynthesis,
} from "./synthesizeSpeech";
import { systemVoiceMissing } from "./systemVoiceMissing";
import { deviceAudioCache, keyOf, type TtsAudioCache, type Utterance } from "./TtsAudioCache";

export interface SpokenPassage extends SpokenText {
  /** The `vcn` of a server voice. Defaults to the one that the learner has chosen. */
  readonly voice?: string;
}

/** In characters. The server synthesizes a few sentences within a second, and refuses much longer texts. */
const maxPieceLength = 200;

const skipServerMs = 30_000;

interface TtsTools {
  synthesize: SynthesizeSpeech;
  /** Whether the server has only robotic voices. */
  isServerRobotic(): Promise<boolean>;
  cache: TtsAudioCache;
  play(sound: Blob, signal: AbortSignal, options?: PlayOptions): Promise<void>;
  system: SystemVoice;
  preferences: PreferenceStore;
  /** Called if the learner has chosen the phone's own voice, but the phone has none. */
  onSystemVoiceMissing?: () => void;
}

/** Reads texts aloud, with a server voice or the phone's own. */
export class TtsService {
  private readonly pending = new Map<string, Promise<Blob>>();
  /** After a timeout, the phone speaks until then. Otherwise each text would wait for the server again. */
  private skipServerUntil = 0;

  constructor(private readonly tools: TtsTools) {}

  /**
   * Speaks a passage. Resolves after the last word or after an abort, which also works while the sound is
   * being made. Rejects if no voice can speak the text. Returns whether a server voice has spoken all of it.
   */
  async speak(
    passage: SpokenPassage,
    signal: AbortSignal,
    onPlace?: PlayOptions["onPlace"],
  ): Promise<boolean> {
    const pieces = cutPassage(passage, maxPieceLength);
    const speakers = await this.speakersFor(passage);
    let isAllOnline = pieces.length > 0;
    for (let index = 0; index < pieces.length; ) {
      if (signal.aborted) return false;
      const piece = pieces[index]!;
      const follow: typeof onPlace =
        onPlace && (({ at, length }) => onPlace({ at: index + at / length, length: pieces.length }));
      const [speaker] = speakers;
      try {
        if (speaker === "server") {
          const spoken = this.speakOnline(this.utteranceOf(piece), signal, follow);
          const next = pieces[index + 1];
          if (next) void this.preload(next);
          await spoken;
        } else {
          isAllOnline = false;
          const lang = phoneLanguageOf(piece, loadActiveTtsVoiceName(this.tools.preferences));
          await this.tools.system.speak({ ...piece, lang }, signal, follow);
        }
        index += 1;
      } catch (error) {
        if (signal.aborted) return false;
        if (speakers.length === 1 || wasInterrupted(error)) throw error;
        AppLogger.warning(`[TtsService] The voice of the ${speaker} failed; using the other one`, error);
        speakers.shift();
      }
    }
    return isAllOnline && !signal.aborted;
  }

  /** The voices to try, in this order. */
  private async speakersFor(passage: SpokenPassage): Promise<("server" | "phone")[]> {
    const mode = await this.modeToSpeak();
    if (mode !== "auto") return [mode === "online" ? "server" : "phone"];
    return (await this.isPhoneFirst(passage)) ? ["phone", "server"] : ["server", "phone"];
  }

  /** Whether the phone's voice is better: the server's are all robotic, and the learner has chosen none. */
  private async isPhoneFirst(passage: SpokenPassage): Promise<boolean> {
    const { preferences, system, isServerRobotic } = this.tools;
    if (passage.voice !== undefined || hasChosenTtsVoice(preferences)) return false;
    // The server first, because some browsers take seconds to list their voices.
    if (!(await isServerRobotic())) return false;
    const language = primaryLanguageSubtag(languageOf(passage) ?? "");
    const languages = await system.languages();
    return languages.some((spoken) => !language || primaryLanguageSubtag(spoken) === language);
  }

  /** Fetches the start of a text that will be spoken soon. Returns whether it is ready in a server voice. */
  async preload(passage: SpokenPassage): Promise<boolean> {
    const [beginning] = cutPassage(passage, maxPieceLength);
    const mode = loadTtsChannelMode(this.tools.preferences);
    if (!beginning || mode === "system" || (mode === "auto" && (await this.isPhoneFirst(passage))))
      return false;
    try {
      await this.soundOf(this.utteranceOf(beginning));
      return true;
    } catch (error) {
      AppLogger.log("debug", "[TtsService] Preloading failed", error);
      return false;
    }
  }

  private async canPhoneSpeak(): Promise<boolean> {
    const { preferences, system } = this.tools;
    return loadTtsChannelMode(preferences) === "auto" && (await system.languages()).length > 0;
  }

  private async modeToSpeak(): Promise<TtsChannelMode> {
    const mode = loadTtsChannelMode(this.tools.preferences);
    if (mode !== "system" || (await this.tools.system.languages()).length > 0) return mode;
    this.tools.onSystemVoiceMissing?.();
    return "auto";
  }

  private utteranceOf({ text, lang, nearbyLang, voice, speed = 1 }: SpokenPassage): Utterance {
    const voiceName = voice ?? loadActiveTtsVoiceName(this.tools.preferences);
    return { text, lang, nearbyLang, voice: voiceName, speed, isAudition: voice !== undefined };
  }

  private async speakOnline(
    utterance: Utterance,
    signal: AbortSignal,
    onPlace: PlayOptions["onPlace"],
  ): Promise<void> {
    const aborted = new Promise<void>((resolve) => {
      signal.addEventListener("abort", () => resolve(), { once: true });
    });
    for (const isLastTry of [false, true]) {
      const sound = await Promise.race([this.soundOf(utterance), aborted]);
      if (!sound || signal.aborted) return;
      try {
        return await this.tools.play(sound, signal, { onPlace });
      } catch (error) {
        if (signal.aborted) return;
        if (wasInterrupted(error)) throw error;
        // The cache may contain something else, such as the login page of a public Wi-Fi network.
        await this.tools.cache.remove(utterance);
        if (isLastTry) throw error;
      }
    }
  }

  /** Returns a sound from the cache or the server. Parallel calls for the same sound share one request. */
  private soundOf(utterance: Utterance): Promise<Blob> {
    const key = keyOf(utterance);
    const sound = this.pending.get(key) ?? this.fetchSound(utterance).finally(() => this.pending.delete(key));
    this.pending.set(key, sound);
    return sound;
  }

  private async fetchSound(utterance: Utterance): Promise<Blob> {
    const { cache } = this.tools;
    // Without storage on the phone, speech must still work.
    const logCacheError = (error: unknown) =>
      AppLogger.warning("[TtsService] The speech cache failed", error);
    const cachedSound = await cache.read(utterance).catch(logCacheError);
    if (cachedSound?.size) return cachedSound;
    let sound: Blob;
    try {
      sound = await this.askServer(utterance);
    } catch (error) {
      const soundInOtherVoice = utterance.isAudition
        ? undefined
        : await cache.readInAnyVoice(utterance).catch(logCacheError);
      if (soundInOtherVoice?.size) return soundInOtherVoice;
      throw error;
    }
    await cache.write(utterance, sound).catch(logCacheError);
    return sound;
  }

  private async askServer(utterance: Utterance): Promise<Blob> {
    const isSkipped = performance.now() < this.skipServerUntil && !utterance.isAudition;
    if (isSkipped && (await this.canPhoneSpeak()))
      throw new Error("Skipped, because the server has just timed out");
    try {
      return await this.tools.synthesize(utterance);
    } catch (error) {
      const isTimeout = error instanceof ApiException && error.code === networkErrorCodes.timeout;
      if (isTimeout) this.skipServerUntil = performance.now() + skipServerMs;
      throw error;
    }
  }
}

export const ttsAudioCacheProvider = service("ttsAudioCacheProvider", deviceAudioCache);

export const systemVoiceProvider = service("systemVoiceProvider", deviceVoice);

/** Returns the cached value, so that the first word does not wait for the server, and refreshes it. */
function cacheIsRobotic(preferences: PreferenceStore, fetchIsRobotic: () => Promise<boolean>) {
  const key = "speech_server_is_robotic";
  return async () => {
    const refreshed = fetchIsRobotic().then(
      (isRobotic) => {
        preferences.set(key, isRobotic);
        return isRobotic;
      },
      () => false,
    );
    return preferences.getBoolean(key) ?? refreshed;
  };
}

export const ttsServiceProvider = service("ttsServiceProvider", (get) => {
  const client = get(apiClientProvider);
  const preferences = get(preferenceStoreProvider);
  const voices = rememberVoices(client);
  return new TtsService({
    synthesize: serverSynthesis(client, voices),
    isServerRobotic: cacheIsRobotic(preferences, async () => areRobotic(await voices())),
    cache: get(ttsAudioCacheProvider),
    play: playSound,
    system: get(systemVoiceProvider),
    preferences,
    onSystemVoiceMissing: () => systemVoiceMissing.notify(),
  });
});
