import { join } from "node:path";
import { app } from "electron";

const { QLO_DESKTOP_DIST, QLO_DESKTOP_PORT }: NodeJS.ProcessEnv = app.isPackaged ? {} : process.env;

/** Never another one for users: pages of another origin find no session, and nothing that was typed. */
export const PORT = Number(QLO_DESKTOP_PORT ?? 41730);
export const ORIGIN = `http://127.0.0.1:${PORT}`;

/** A file that came with the application. */
export const ownFile = (...path: string[]): string => join(app.getAppPath(), ...path);
/** A file that the application keeps for this user. */
export const userFile = (name: string): string => join(app.getPath("userData"), name);

/** The built client. */
export const DIST_DIR = QLO_DESKTOP_DIST ?? ownFile("dist");
export const ASSETS_DIR = ownFile("build");
/** What every page of the application gets before its own scripts run. */
export const START_SCRIPT = ownFile("startScript.cjs");

export const IS_MAC = process.platform === "darwin";
export const IS_WINDOWS = process.platform === "win32";
