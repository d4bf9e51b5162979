/*
 * Stickers count as supported on every API target whose kind isn't "registry".
 */
import { getApiTarget } from "@/shared/config/apiBase";

export const areStickersSupported = (): boolean => getApiTarget().kind !== "registry";
