import { Laptop, type LucideIcon, Monitor, Play, Smartphone } from "lucide-react";
import { APP_LINKS } from "@/shared/config/deployment";
import { isDesktopApp } from "@/shared/lib/desktop/bridge";

export interface AppLink {
  href: string;
  icon: LucideIcon;
  caption: string;
  name: string;
  /** A file to download, not the page of a store. */
  isDirect: boolean;
}

export function appDownloadLinks(): AppLink[] {
  const { appStore, googlePlay, downloadOrigin } = APP_LINKS;
  const stores: AppLink[] = [
    { href: appStore, icon: Smartphone, caption: "iPhone · iPad", name: "App Store", isDirect: false },
    { href: googlePlay, icon: Play, caption: "Android", name: "Google Play", isDirect: false },
  ];
  if (isDesktopApp()) return stores;
  const file = (name: string) => `${downloadOrigin}/stable/${name}`;
  return [
    ...stores,
    { href: file("Quillo.dmg"), icon: Laptop, caption: "Apple Silicon", name: "macOS", isDirect: true },
    { href: file("Quillo.exe"), icon: Monitor, caption: "x64", name: "Windows", isDirect: true },
  ];
}
