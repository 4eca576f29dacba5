import type { MiddlewareHandler } from "hono";
import { apiCodes } from "../../src/core/net/contract/endpoint";
import { RequestSigner, type SigningSettings } from "../../src/core/net/contract/RequestSigner";
import { Refusal } from "./Refusal";
import { serverLog } from "./serverLog";

// A phone with the right time in the wrong time zone is off by many hours.
const maxClockDifferenceSeconds = 24 * 3600;

const signatureExpired = () =>
  new Refusal(
    apiCodes.badRequest,
    {
      zh: "请求签名已过期，请检查手机的日期和时间",
      en: "The signature (签名) of this request has expired. Please check your phone's date and time.",
    },
    { status: 400 },
  );
const signatureInvalid = () =>
  new Refusal(
    apiCodes.badRequest,
    {
      zh: "请求签名无效，请更新应用后重试",
      en: "The signature (签名) of this request is invalid. Please update the app and try again.",
    },
    { status: 400 },
  );

/**
 * Middleware that refuses requests that were changed on their way. Those without a signature pass: the app
 * signs no arrays and no forms, and a browser that opens a link signs nothing.
 */
export function checkSignature(settings: SigningSettings, now: () => number): MiddlewareHandler {
  const signer = new RequestSigner(settings);
  let isFirst = true;
  return async (context, next) => {
    if (context.req.header("X-Signature")) {
      const { pathname, search } = new URL(context.req.url);
      const request = {
        method: context.req.method,
        path: pathname,
        query: search.slice(1),
        body: new Uint8Array(await context.req.arrayBuffer()),
      };
      const signedAt = signer.signedAt(request, (name) => context.req.header(name));
      if (isFirst && signedAt === undefined) {
        serverLog.info(
          "The first signed request has an invalid signature. If nobody can sign in, the app was built with another SIGNING_SECRET, or a proxy changes the requests.",
        );
      }
      isFirst = false;
      if (signedAt === undefined) throw signatureInvalid();
      if (Math.abs(now() / 1000 - signedAt) > maxClockDifferenceSeconds) throw signatureExpired();
    }
    await next();
  };
}
