import { useMaxWidthQuery } from "./mediaQueries";

export const useIsMobileLayout = () => useMaxWidthQuery(768);
