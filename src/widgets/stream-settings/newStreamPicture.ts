import { create } from "zustand";
import { askBeforeLeaving } from "@/shared/lib/page-lifecycle/askBeforeLeaving";
import { registerResetStep } from "@/shared/lib/session/resetSteps";

interface Picture {
  file: File;
  url: string;
}

/** By workspace. It outlives its form, as what was typed there does, and goes out once the stream is there. */
const usePictures = create<Record<string, Picture | undefined>>()(() => ({}));
usePictures.subscribe((pictures, before) => {
  for (const [teamId, picture] of Object.entries(before)) {
    if (picture && picture !== pictures[teamId]) URL.revokeObjectURL(picture.url);
  }
});
registerResetStep(() => usePictures.setState({}, true));
askBeforeLeaving(usePictures);

export const useNewStreamPicture = (teamId: string): Picture | undefined =>
  usePictures((pictures) => pictures[teamId]);

export const keepNewStreamPicture = (teamId: string, file: File): void =>
  usePictures.setState({ [teamId]: { file, url: URL.createObjectURL(file) } });

export const forgetNewStreamPicture = (teamId: string): void => usePictures.setState({ [teamId]: undefined });
