import { pageKey } from "../../core/ui/navigator/Navigator";

export const statisticsScreen = pageKey("statistics");
