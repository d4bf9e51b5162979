import { createContext, use } from "react";
import { create } from "zustand";

interface SettingsShellState {
  /** The section that is being read. */
  active: string | null;
  /** The section's own heading is out of sight. */
  titlePinned: boolean;
  setActive(id: string | null): void;
  setTitlePinned(isPinned: boolean): void;
}

/** What the sections, their navigation and the header above them tell each other. */
export const useSettingsShellStore = create<SettingsShellState>()((set) => ({
  active: null,
  titlePinned: false,
  setActive: (active) => set((state) => (state.active === active ? state : { active })),
  setTitlePinned: (titlePinned) =>
    set((state) => (state.titlePinned === titlePinned ? state : { titlePinned })),
}));

interface SettingsLayout {
  /** What the header says now. */
  title: string | null;
  layout: "page" | "column";
}

export const SettingsLayoutContext = createContext<SettingsLayout | null>(null);
export const SettingsSectionTitleContext = createContext<string | null>(null);

export const useInSettingsShell = (): boolean => use(SettingsLayoutContext) !== null;
export const useSettingsShellLayout = () => use(SettingsLayoutContext)?.layout ?? null;
export const useSettingsShellTitle = () => use(SettingsLayoutContext)?.title ?? null;
export const useSettingsSectionTitle = () => use(SettingsSectionTitleContext);
