import { Navigate, useLocation } from "react-router";
import { legacyStreamPathRedirect } from "@/shared/lib/routes/legacyPaths";

/** Older addresses below "/streams". */
export default function LegacyStreamsRedirect() {
  const { pathname, search, hash, state } = useLocation();
  const target = legacyStreamPathRedirect(pathname) ?? "/";
  return <Navigate replace to={target + search + hash} state={state} />;
}
