/*
 * Draws one ready-made background by its id, with one of two painters: the built-in one comes
 * along with this module, the other is imported when a packaged preset needs it. Both sit in the
 * same wrapper, whose classes name the preset and mark it as still. Until the import has arrived,
 * the wrapper stands there empty.
 */
import { memo } from "react";
import { type LaterPart, useLaterPart } from "@/shared/lib/react/afterStart";
import { importWithRetry } from "@/shared/lib/react/lazyWithRetry";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { BuiltinPainting } from "./BuiltinPainting";
import { BUILTIN_PRESETS } from "./builtinPresets";
import { type ChatBackgroundPresetId, isPackagePresetId } from "./catalogue";
import "./palettes.css";
import "./presets.css";

/** Most never see what it draws, so it comes with the first of these backgrounds. */
const painting: LaterPart<typeof import("./PackagePainting")> = {
  async load() {
    // Kept on a shared object rather than in a component, so the loaded module outlasts the view
    // that asked for it.
    painting.current = await importWithRetry(() => import("./PackagePainting"));
    return painting.current;
  },
};

interface ChatBackgroundPresetViewProps {
  presetId: ChatBackgroundPresetId;
  isAnimated: boolean;
}

/** Fills its parent, whatever size that has. */
export const ChatBackgroundPresetView = memo(function ChatBackgroundPresetView({
  presetId,
  isAnimated,
}: ChatBackgroundPresetViewProps) {
  // The hook below runs for built-in ids too, as hooks can't be conditional, and learns from this
  // whether the part is wanted. The check also narrows the id, so the lookup in BUILTIN_PRESETS
  // has an entry.
  const isPackaged = isPackagePresetId(presetId);
  const PackagePainting = useLaterPart(painting, isPackaged)?.PackagePainting;
  return (
    <div aria-hidden className={mergeClassNames("chat-bg", `chat-bg-${presetId}`, !isAnimated && "is-still")}>
      {isPackaged ? (
        PackagePainting && <PackagePainting presetId={presetId} isAnimated={isAnimated} />
      ) : (
        <BuiltinPainting preset={BUILTIN_PRESETS[presetId]} isAnimated={isAnimated} />
      )}
    </div>
  );
});
