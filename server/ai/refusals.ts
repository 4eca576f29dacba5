import { aiCodes, maxAiRequestLength } from "../../src/core/net/contract/ai";
import { apiCodes } from "../../src/core/net/contract/endpoint";
import { Refusal, tooManyRequests } from "../core/Refusal";

export const noEnergy = () =>
  new Refusal(aiCodes.noEnergy, {
    zh: "AI 能量不足，请明天再试",
    en: "AI energy has run out for today. Please try again tomorrow.",
  });

export const noModel = () =>
  new Refusal(aiCodes.noModel, { zh: "这台服务器没有 AI", en: "This server has no AI" });

export const busy = (requestId: string) =>
  new Refusal(
    aiCodes.busy,
    {
      zh: "上一个 AI 请求还在进行，请稍后再试",
      en: "The AI is still working on your last request. Please try again in a moment.",
    },
    { data: { request_id: requestId } },
  );

export const failed = () =>
  new Refusal(aiCodes.failed, {
    zh: "AI 生成异常，未扣除宝石，请稍后重试",
    en: "The AI's answer couldn't be used. You weren't charged any gems. Please try again.",
  });

/** For `is_again`, if there is no such answer. A new one would cost gems, so it is not started. */
export const unknownRequest = () =>
  new Refusal(aiCodes.unknownRequest, {
    zh: "这个回答已不在服务器上",
    en: "This answer is no longer on the server",
  });

export const cancelled = () => new Refusal(aiCodes.cancelled, { zh: "已取消", en: "Cancelled" });

export const tooLong = () =>
  new Refusal(
    apiCodes.tooLarge,
    {
      zh: `内容过长，一次最多 ${maxAiRequestLength} 个字符`,
      en: `This is too long. The limit is ${maxAiRequestLength} characters.`,
    },
    { status: 413 },
  );

export const tooOften = () =>
  tooManyRequests({
    zh: "操作过于频繁，请稍后再试",
    en: "Too many questions at once. Please try again later.",
  });
