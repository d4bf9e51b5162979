import { translate } from "@/shared/lib/i18n/translate";

/** Some browsers have it switched off, and calls with it. */
export const hasWebRtc = (): boolean => typeof RTCPeerConnection !== "undefined";

/** Stands below the words that a call has failed. */
export const webRtcAdvice = () => ({
  description: translate("Если так каждый раз, разрешите WebRTC в браузере и в сети"),
});
