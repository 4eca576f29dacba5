import type { ReactNode } from "react";
import AccountDecksIcon from "~icons/material-symbols/cloud-download-outline-rounded";
import { useAtomValue } from "../../core/state/atom";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Skeleton } from "../../core/ui/widgets/Skeleton";
import { MarketDeckTile } from "../../features/market/MarketDeckTile";
import { myCoursesProvider } from "../../features/market/myCourses";
import { myCoursesPage } from "../../features/market/pages";
import { SectionHead } from "./SectionHead";
import { SectionLink } from "./SectionLink";
import { texts } from "./texts";

const shownDecks = 3;

/** Decks of the account that are not on this phone. If there are none, shows `otherwise`. */
export function AccountDecksSection({ otherwise }: { otherwise: ReactNode }) {
  const say = useText();
  const navigator = useNavigator();
  const { data, error } = useAtomValue(myCoursesProvider);
  if (!data && error === undefined) return <Skeleton className="h-36" />;
  const courses = data?.filter(({ stats }) => !stats);
  if (!courses?.length) return otherwise;
  return (
    <section>
      <SectionHead icon={<AccountDecksIcon />} title={say(texts.accountDecks)}>
        <SectionLink onTap={() => navigator.push(myCoursesPage)}>{say(texts.allCourses)}</SectionLink>
      </SectionHead>
      <p className="mt-1 text-muted text-xs">{say(texts.accountDecksBody)}</p>
      <ul className="mt-2.5 flex flex-col gap-2.5">
        {courses.slice(0, shownDecks).map(({ deck }) => (
          <li key={deck.id}>
            <MarketDeckTile deck={deck} />
          </li>
        ))}
      </ul>
    </section>
  );
}
