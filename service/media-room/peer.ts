import { networkInterfaces } from "node:os";
import {
  useAudioLevelIndication as audioLevel,
  useSdesMid as mediaId,
  RTCPeerConnection,
  RTCRtpCodecParameters,
  useSdesRTPStreamId as streamId,
} from "werift";

/** Browsers take 127.0.0.1 only with a switch, so the machine's own address comes first. */
function ownAddress(): string {
  const addresses = Object.values(networkInterfaces()).flatMap((list) => list ?? []);
  return addresses.find(({ family, internal }) => family === "IPv4" && !internal)?.address ?? "127.0.0.1";
}

const AUDIO = new RTCRtpCodecParameters({
  mimeType: "audio/opus",
  clockRate: 48000,
  channels: 2,
  payloadType: 111,
  parameters: "minptime=10;useinbandfec=1",
});
const VIDEO = new RTCRtpCodecParameters({
  mimeType: "video/VP8",
  clockRate: 90000,
  payloadType: 96,
  rtcpFeedback: [{ type: "nack" }, { type: "nack", parameter: "pli" }],
});

export function openPeer(): RTCPeerConnection {
  // With several addresses the two sides may settle on a pair that the browser can't use.
  const address = ownAddress();
  return new RTCPeerConnection({
    // The browser does the checks, so it needn't tell its own addresses.
    iceLite: true,
    iceServers: [],
    iceUseIpv6: false,
    iceInterfaceAddresses: { udp4: address },
    iceAdditionalHostAddresses: [address],
    bundlePolicy: "max-bundle",
    codecs: { audio: [AUDIO], video: [VIDEO] },
    headerExtensions: {
      audio: [mediaId(), audioLevel()],
      // Nobody reads the stream id, but without it browsers refuse their own next offer.
      video: [mediaId(), streamId()],
    },
  });
}
