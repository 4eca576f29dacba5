import { classes } from "../classes";
import { commonTexts } from "../commonTexts";
import { useText } from "../useText";
import { SwipePages, type SwipePagesProps } from "./SwipePages";

/** Pages to swipe through, with dots that show the current one. */
export function SwipePager(props: SwipePagesProps) {
  const say = useText();
  const { count, index, onChange } = props;
  return (
    <div>
      <SwipePages {...props} />
      {count > 1 && (
        <div className="-mb-2 flex flex-wrap justify-center">
          {Array.from({ length: count }, (_, page) => (
            <button
              key={page}
              type="button"
              aria-label={say(commonTexts.pageOf(page + 1, count))}
              aria-current={page === index}
              onClick={() => onChange(page)}
              className="flex h-7 items-center px-1"
            >
              <span
                className={classes(
                  "h-1.5 rounded-full transition-all duration-200",
                  page === index ? "w-4 bg-brand" : "w-1.5 bg-muted/35",
                )}
              />
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
