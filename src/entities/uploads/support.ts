import { isNonRegistryContour } from "@/shared/config/contours";

/** Whether files above 200 MB are sent in parts before their message. The parts need signed addresses. */
export const supportsLargeUploads = isNonRegistryContour;
