import type { ApiClient } from "../../core/net/ApiClient";
import { synthesizeSpeech } from "../../core/net/contract/speech";
import { serverOrigin } from "../../core/net/serverPaths";
import type { Utterance } from "./TtsAudioCache";

export type SynthesizeSpeech = (utterance: Utterance) => Promise<Blob>;

/** Later than this the learner has gone on, and the phone's own voice is better than none. */
const patience = { answer: 8000, piece: 5000 };

/** Has the server say a text, and fetches the sound. */
export function serverSynthesis(client: ApiClient): SynthesizeSpeech {
  return async (utterance) => {
    const options = { patience, isBackground: true };
    const { audio_url: place } = await client.call(synthesizeSpeech, utterance, options);
    if (!place) throw new Error("The server names no sound");
    // It may lie on another host: only the client knows which of them may see the login.
    const { href, protocol } = new URL(place, serverOrigin);
    if (!/^https?:$/.test(protocol)) throw new Error(`The server names a sound at ${protocol}`);
    const answer = await client.open({ method: "GET", path: href, ...options });
    const sound = new Blob([(await answer.bytes()) as Uint8Array<ArrayBuffer>], { type: answer.type });
    if (sound.size === 0) throw new Error("The server's sound is empty");
    return sound;
  };
}
