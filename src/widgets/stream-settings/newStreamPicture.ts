import { create } from "zustand";
import { askBeforeLeaving } from "@/shared/lib/page-lifecycle/askBeforeLeaving";
import { registerResetStep } from "@/shared/lib/session/resetSteps";

interface Picture {
  file: File;
  url: string;
}

/** By workspace. It outlives its form, as what was typed there does, and goes out once the stream is there. */
const usePictures = create<Record<string, Picture | undefined>>()(() => ({}));
registerResetStep(() => Object.keys(usePictures.getState()).forEach(forgetNewStreamPicture));
askBeforeLeaving(usePictures);

export const useNewStreamPicture = (teamId: string): Picture | undefined =>
  usePictures((pictures) => pictures[teamId]);

export function keepNewStreamPicture(teamId: string, file: File): void {
  forgetNewStreamPicture(teamId);
  usePictures.setState({ [teamId]: { file, url: URL.createObjectURL(file) } });
}

export function forgetNewStreamPicture(teamId: string): void {
  const url = usePictures.getState()[teamId]?.url;
  if (url) URL.revokeObjectURL(url);
  usePictures.setState({ [teamId]: undefined });
}
