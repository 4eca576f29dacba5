import { useText } from "../../core/ui/useText";
import { type PolicyDocumentKey, policyDocuments } from "./policyDocuments";

export function PolicyDocument({ document }: { document: PolicyDocumentKey }) {
  const say = useText();
  return (
    <article className="flex flex-col gap-5 text-ink" data-selectable>
      {policyDocuments[document].map(({ title, body }) => (
        <section key={title.en}>
          <h2 className="font-bold text-base">{say(title)}</h2>
          {say(body)
            .split("\n")
            .map((paragraph) => (
              <p key={paragraph} className="mt-1.5 text-sm leading-relaxed text-ink/85">
                {paragraph}
              </p>
            ))}
        </section>
      ))}
    </article>
  );
}
