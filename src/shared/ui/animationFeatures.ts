/** Loaded after the first paint: until then animated elements just stand still. */
export { domAnimation as default } from "motion/react";
