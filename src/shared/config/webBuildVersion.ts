/** Which build of the client this is. */
export { version as webBuildVersion } from "../../../package.json";
