import type { ApiClient } from "../../../core/net/ApiClient";
import { ApiException } from "../../../core/net/ApiException";
import { generateCaptcha, type SlideCaptcha, verifyCaptcha } from "../../../core/net/contract/captcha";
import { texts } from "./texts";

/** A puzzle with loaded pictures. Sizes are in pixels of the background. */
export interface SlidePuzzle {
  key: string;
  background: HTMLImageElement;
  tile: HTMLImageElement;
  size: { width: number; height: number };
  tileSize: { width: number; height: number };
  tileY: number;
}

async function decode(base64: string): Promise<HTMLImageElement> {
  const image = new Image();
  // The type may be wrong: browsers detect the format themselves.
  image.src = `data:image/png;base64,${base64}`;
  await image.decode();
  return image;
}

async function prepare(captcha: SlideCaptcha): Promise<SlidePuzzle> {
  const [background, tile] = await Promise.all([decode(captcha.background), decode(captcha.tile)]);
  return {
    key: captcha.key,
    background,
    tile,
    size: { width: background.naturalWidth || 300, height: background.naturalHeight || 220 },
    tileSize: {
      width: tile.naturalWidth || captcha.tileWidth || 64,
      height: tile.naturalHeight || captcha.tileHeight || 64,
    },
    tileY: captcha.tileY,
  };
}

export async function fetchPuzzle(client: ApiClient, captchaToken: string): Promise<SlidePuzzle> {
  return prepare(await client.call(generateCaptcha, { type: "slide", captcha_token: captchaToken }));
}

interface Solution {
  captchaToken: string;
  puzzle: SlidePuzzle;
  /** How far the tile was moved, from 0 to 1. */
  progress: number;
}

/** Returns the ticket for the next login. The server decides whether the tile is close enough. */
export async function checkSolution(
  client: ApiClient,
  { captchaToken, puzzle, progress }: Solution,
): Promise<string> {
  const travel = Math.max(0, puzzle.size.width - puzzle.tileSize.width);
  const answer = await client.call(verifyCaptcha, {
    type: "slide",
    key: puzzle.key,
    captcha_token: captchaToken,
    points: `${Math.round(progress * travel)},${puzzle.tileY}`,
  });
  if (!answer.passed) throw new ApiException(-1, answer.message || texts.notPassed);
  const ticket = answer.ticket ?? answer.captcha_ticket;
  if (!ticket) throw new ApiException(0, answer.message || texts.refused);
  return ticket;
}
