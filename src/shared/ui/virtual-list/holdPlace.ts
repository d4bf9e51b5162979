import { createContext } from "react";

/** For a row that the reader unfolds: a list at its end would stay there, and push what he reads out of sight. */
export const HoldPlaceContext = createContext(() => {});
