import * as v from "valibot";
import { endpoint } from "./endpoint";
import { requestId } from "./values";

export const accountCodes = {
  wrongPassword: 1001,
  captchaNeeded: 1002,
  nameTaken: 1003,
  slowDown: 1004,
} as const;

export const registerUsernamePattern = /^[a-zA-Z][a-zA-Z0-9_]{2,19}$/;
export const minPasswordLength = 6;

/** Longer than any real name or password. Longer ones would only keep the server busy. */
const credential = v.pipe(v.string(), v.maxLength(300));
const refreshToken = credential;

export const login = endpoint({
  method: "POST",
  path: "/auth/login",
  request: v.object({ username: credential, password: credential }),
  data: v.object({
    accessToken: v.pipe(v.string(), v.nonEmpty()),
    refreshToken: v.optional(v.string(), ""),
  }),
});

/** Sends the ticket of a solved captcha with a login. */
export const captchaTicketHeader = "X-Captcha-Ticket";

/** The data of a login that was refused until a captcha is solved. */
export const captchaDemand = v.object({
  captcha_required: v.literal(true),
  captcha_token: v.optional(v.union([v.string(), v.pipe(v.number(), v.transform(String))]), ""),
});

export const register = endpoint({
  method: "POST",
  path: "/auth/register",
  request: v.object({
    username: credential,
    password: credential,
    re_password: credential,
    device_id: v.string(),
    device_name: v.string(),
    os_type: v.string(),
    /** Idempotency key: the same one in a retry after a lost response. */
    request_id: v.optional(requestId),
  }),
});

export const refresh = endpoint({
  method: "POST",
  path: "/auth/refresh",
  request: v.object({ refresh_token: refreshToken }),
  data: v.object({
    accessToken: v.pipe(v.string(), v.nonEmpty()),
    refreshToken: v.optional(v.string(), ""),
  }),
  priority: "high",
});

export const logout = endpoint({
  method: "POST",
  path: "/auth/logout",
  request: v.object({ refresh_token: refreshToken }),
});

export const userInfo = endpoint({
  method: "GET",
  path: "/app/user/info",
  data: v.looseObject({ username: v.optional(v.string()), nickname: v.optional(v.string()) }),
  needsLogin: true,
});

export const changePassword = endpoint({
  method: "POST",
  path: "/app/user/password",
  request: v.object({ password: credential, re_password: credential }),
  needsLogin: true,
});
