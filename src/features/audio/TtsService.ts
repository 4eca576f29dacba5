import { AppLogger } from "../../core/AppLogger";
import { ApiException, wayCodes } from "../../core/net/ApiException";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { service } from "../../core/state/service";
import { preferenceStoreProvider } from "../../core/state/services";
import { languageOfText } from "../../core/text/languageOfText";
import type { PreferenceStore } from "../../platform/PreferenceStore";
import { isHushed, type PlayOptions, playSound } from "../../platform/playSound";
import { deviceVoice, type SpokenText, type SystemVoice } from "../../platform/SystemVoice";
import { cutPassage } from "./cutPassage";
import { primaryLanguageSubtag } from "./languageNames";
import {
  hasChosenTtsVoice,
  loadActiveTtsVoiceName,
  loadTtsChannelMode,
  type TtsChannelMode,
} from "./speechSettings";
import { areRobotic, rememberVoices, type SynthesizeSpeech, serverSynthesis } from "./synthesizeSpeech";
import { systemVoiceMissing } from "./systemVoiceMissing";
import { deviceAudioCache, keyOf, type TtsAudioCache, type Utterance } from "./TtsAudioCache";

export interface SpokenPassage extends SpokenText {
  /** The `vcn` of a server's voice; usually the one that the learner has chosen. */
  readonly voice?: string;
}

/** In characters: a few sentences, which the server has made into sound within a second. It refuses far longer texts. */
const longestAtOnce = 200;

const restMs = 30_000;

const languageOf = ({ lang, text }: SpokenText) => lang ?? languageOfText(text);

interface TtsTools {
  synthesize: SynthesizeSpeech;
  /** The server has only voices that sound like a machine. */
  isServerRobotic(): Promise<boolean>;
  cache: TtsAudioCache;
  play(sound: Blob, signal: AbortSignal, options?: PlayOptions): Promise<void>;
  system: SystemVoice;
  preferences: PreferenceStore;
  /** The learner wants the phone's own voice, and it has none. */
  onSystemVoiceMissing?: () => void;
}

/** Reads texts aloud, with the server's voice or the phone's own. */
export class TtsService {
  private readonly onTheWay = new Map<string, Promise<Blob>>();
  /** Until then the phone speaks at once, in place of a server that made the learner wait for nothing. */
  private restUntil = 0;

  constructor(private readonly tools: TtsTools) {}

  /**
   * The promise ends with the last word, or when the signal stops it: at any moment, also while the sound is still being
   * made. It fails where nobody could say the text. True when it was the server's voice to the end.
   */
  async speak(
    passage: SpokenPassage,
    signal: AbortSignal,
    onPlace?: PlayOptions["onPlace"],
  ): Promise<boolean> {
    const pieces = cutPassage(passage, longestAtOnce);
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
          await this.tools.system.speak({ ...piece, lang: languageOf(piece) }, signal, follow);
        }
        index += 1;
      } catch (error) {
        if (signal.aborted) return false;
        if (speakers.length === 1 || isHushed(error)) throw error;
        AppLogger.warning(
          `[TtsService] the voice of the ${speaker} cannot be had; the other one speaks`,
          error,
        );
        speakers.shift();
      }
    }
    return isAllOnline && !signal.aborted;
  }

  /** Whom to ask, one after the other. */
  private async speakersFor(passage: SpokenPassage): Promise<("server" | "phone")[]> {
    const mode = await this.modeToSpeak();
    if (mode !== "auto") return [mode === "online" ? "server" : "phone"];
    return (await this.isPhoneFirst(passage)) ? ["phone", "server"] : ["server", "phone"];
  }

  /** Whoever has chosen one of the server's voices wants to hear it. */
  private async isPhoneFirst(passage: SpokenPassage): Promise<boolean> {
    const { preferences, system, isServerRobotic } = this.tools;
    if (passage.voice !== undefined || hasChosenTtsVoice(preferences)) return false;
    // In this order: some browsers look for their voices for seconds.
    if (!(await isServerRobotic())) return false;
    const language = primaryLanguageSubtag(languageOf(passage) ?? "");
    const languages = await system.languages();
    return languages.some((spoken) => !language || primaryLanguageSubtag(spoken) === language);
  }

  /** Fetches how a text begins, which will be spoken soon. True when the server's voice lies ready. */
  async preload(passage: SpokenPassage): Promise<boolean> {
    const [beginning] = cutPassage(passage, longestAtOnce);
    const mode = loadTtsChannelMode(this.tools.preferences);
    if (!beginning || mode === "system" || (mode === "auto" && (await this.isPhoneFirst(passage))))
      return false;
    try {
      await this.soundOf(this.utteranceOf(beginning));
      return true;
    } catch (error) {
      AppLogger.log("debug", "[TtsService] nothing fetched ahead", error);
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

  private utteranceOf({ text, lang, voice, speed = 1 }: SpokenPassage): Utterance {
    const chosen = voice ?? loadActiveTtsVoiceName(this.tools.preferences);
    return { text, lang, voice: chosen, speed, isAudition: voice !== undefined };
  }

  private async speakOnline(
    utterance: Utterance,
    signal: AbortSignal,
    onPlace: PlayOptions["onPlace"],
  ): Promise<void> {
    for (const isLastTry of [false, true]) {
      const sound = await this.soundOf(utterance);
      if (signal.aborted) return;
      try {
        return await this.tools.play(sound, signal, { onPlace });
      } catch (error) {
        if (signal.aborted) return;
        if (isHushed(error)) throw error;
        // The login page of a public network, say, was kept in place of the sound.
        await this.tools.cache.remove(utterance);
        if (isLastTry) throw error;
      }
    }
  }

  /** From the device, or else from the server; whoever asks meanwhile waits for the same sound. */
  private soundOf(utterance: Utterance): Promise<Blob> {
    const key = keyOf(utterance);
    const sound =
      this.onTheWay.get(key) ?? this.fetchSound(utterance).finally(() => this.onTheWay.delete(key));
    this.onTheWay.set(key, sound);
    return sound;
  }

  private async fetchSound(utterance: Utterance): Promise<Blob> {
    const { cache } = this.tools;
    // A phone that can keep nothing still speaks.
    const goOn = (error: unknown) => AppLogger.warning("[TtsService] no sounds are kept", error);
    const kept = await cache.read(utterance).catch(goOn);
    if (kept?.size) return kept;
    let sound: Blob;
    try {
      sound = await this.askServer(utterance);
    } catch (error) {
      const other = utterance.isAudition ? undefined : await cache.readInAnyVoice(utterance).catch(goOn);
      if (other?.size) return other;
      throw error;
    }
    await cache.write(utterance, sound).catch(goOn);
    return sound;
  }

  private async askServer(utterance: Utterance): Promise<Blob> {
    const isResting = performance.now() < this.restUntil && !utterance.isAudition;
    if (isResting && (await this.canPhoneSpeak())) throw new Error("The server was too slow just now");
    try {
      return await this.tools.synthesize(utterance);
    } catch (error) {
      const isTimeout = error instanceof ApiException && error.code === wayCodes.timeout;
      if (isTimeout) this.restUntil = performance.now() + restMs;
      throw error;
    }
  }
}

export const ttsAudioCacheProvider = service("ttsAudioCacheProvider", deviceAudioCache);

export const systemVoiceProvider = service("systemVoiceProvider", deviceVoice);

/** The first word waits for no server that has answered once: what it said then holds until it says something else. */
function keptAnswer(preferences: PreferenceStore, ask: () => Promise<boolean>) {
  const key = "speech_server_is_robotic";
  return async () => {
    const asked = ask().then(
      (answer) => {
        preferences.set(key, answer);
        return answer;
      },
      () => false,
    );
    return preferences.getBoolean(key) ?? asked;
  };
}

export const ttsServiceProvider = service("ttsServiceProvider", (get) => {
  const client = get(apiClientProvider);
  const preferences = get(preferenceStoreProvider);
  const voices = rememberVoices(client);
  return new TtsService({
    synthesize: serverSynthesis(client, voices),
    isServerRobotic: keptAnswer(preferences, async () => areRobotic(await voices())),
    cache: get(ttsAudioCacheProvider),
    play: playSound,
    system: get(systemVoiceProvider),
    preferences,
    onSystemVoiceMissing: () => systemVoiceMissing.tell(),
  });
});
