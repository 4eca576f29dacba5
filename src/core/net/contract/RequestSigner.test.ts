import { utf8ToBytes } from "@noble/hashes/utils.js";
import { expect, it } from "vitest";
import { RequestSigner, type SignatureHeader } from "./RequestSigner";

const signer = new RequestSigner({
  appKey: "app-test",
  secret: "abcdefghij_ABCDEFGHIJ_01234567",
  scheme: "scheme-test",
  timeMaskLabel: "time-mask-test",
  signatureLabel: "signature-test",
});
const nonce = "000102030405060708090a0b0c0d0e0f";
const now = 1_700_000_000;
const nothing = new Uint8Array();

const login = {
  method: "POST",
  path: "/api/v1/auth/login",
  query: "",
  body: utf8ToBytes('{"username":"小明","password":"p w"}'),
};

// Calculated independently: app and server share this code, so they would also share a bug.
it.each([
  [
    { method: "get", path: "/api/v1/app/user/info/", query: "", body: nothing },
    "1700002812",
    "891ed812a9705282673e4063d53f12e570e6f399294531d3f8253fe38d557a52",
  ],
  [
    {
      method: "GET",
      path: "/api/v1/app/market/public/decks",
      query: "page=1&size=20&keyword=%E6%97%A5%E8%AF%AD",
      body: nothing,
    },
    "1699954077",
    "31e1914da828b75e0f5855d6d1e0b5b9187293f37f2844ea3460b291286c0967",
  ],
  [login, "1699949291", "4541d104447cab361190ace24acb0f8954f05c107e22e446b359f4b1136c9c60"],
])("signs $method $path", (request, timeToken, signature) => {
  expect(signer.buildHeaders(request, now, nonce)).toEqual({
    "X-App-Key": "app-test",
    "X-Time-Token": timeToken,
    "X-Nonce": nonce,
    "X-Signature": signature,
    "X-Sign-Version": "1",
  });
});

it("returns when a request was signed, and rejects one that was changed", () => {
  const headers = signer.buildHeaders(login, now);
  const read = (name: SignatureHeader) => headers[name];
  expect(signer.signedAt(login, read)).toBe(now);
  expect(signer.signedAt({ ...login, body: utf8ToBytes("{}") }, read)).toBeUndefined();
  expect(signer.signedAt({ ...login, query: "a=1" }, read)).toBeUndefined();
  const later = { ...headers, "X-Time-Token": String(Number(headers["X-Time-Token"]) + 60) };
  expect(signer.signedAt(login, (name) => later[name])).toBeUndefined();
  expect(signer.signedAt(login, () => undefined)).toBeUndefined();
});
