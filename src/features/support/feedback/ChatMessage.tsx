import { useState } from "react";
import BrokenIcon from "~icons/material-symbols/broken-image-outline-rounded";
import PersonIcon from "~icons/material-symbols/person-outline-rounded";
import AgentIcon from "~icons/material-symbols/support-agent";
import type { FeedbackMessage } from "../../../core/net/contract/support";
import { resolveServerUrl } from "../../../core/net/serverPaths";
import { localTime } from "../../../core/text/localTime";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { texts } from "./texts";

/** A message in a ticket: the learner's at the right, support's at the left, system notes in the middle. */
export function ChatMessage({ message }: { message: FeedbackMessage }) {
  const say = useText();
  if (message.sender_type === "system") {
    return (
      <p className="mx-auto rounded-full bg-raised px-3 py-1 text-center text-muted text-xs">
        {message.content}
      </p>
    );
  }
  const isUser = message.sender_type === "user";
  const Avatar = isUser ? PersonIcon : AgentIcon;
  return (
    <div className={classes("flex items-end gap-2", isUser && "flex-row-reverse")}>
      <span
        aria-hidden
        className="flex size-9 shrink-0 items-center justify-center rounded-full bg-brand-soft text-brand text-xl"
      >
        <Avatar />
      </span>
      <div className={classes("flex min-w-0 max-w-[80%] flex-col gap-1", isUser && "items-end")}>
        <span className="px-1 text-muted text-xs">
          {isUser ? say(texts.me) : message.sender_name || say(texts.support)}{" "}
          {message.created_at !== undefined && localTime(message.created_at).slice(11, 16)}
        </span>
        <div
          data-selectable
          className={classes(
            "whitespace-pre-line break-words rounded-2xl px-3.5 py-2.5 text-sm",
            isUser
              ? "rounded-br-sm bg-brand text-on-brand"
              : "rounded-bl-sm border border-line/60 bg-surface shadow-card",
          )}
        >
          {message.content}
          {message.images.length > 0 && (
            <span className={classes("flex flex-wrap gap-2", message.content && "mt-2")}>
              {message.images.map((address) => (
                <ServerPicture key={address} address={address} />
              ))}
            </span>
          )}
        </div>
      </div>
    </div>
  );
}

/** A tap opens the full picture outside the app. */
function ServerPicture({ address }: { address: string }) {
  const say = useText();
  const [isBroken, setBroken] = useState(false);
  const url = resolveServerUrl(address);
  const look = "flex size-[72px] items-center justify-center overflow-hidden rounded-xl bg-black/10 text-2xl";
  if (isBroken) {
    return (
      <span role="img" aria-label={say(texts.image)} className={look}>
        <BrokenIcon />
      </span>
    );
  }
  return (
    <a href={url} target="_blank" rel="noopener noreferrer" className={look}>
      <img
        src={url}
        alt={say(texts.image)}
        onError={() => setBroken(true)}
        className="size-full object-cover"
      />
    </a>
  );
}
