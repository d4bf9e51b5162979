import { useEffect, useEffectEvent } from "react";
import { asRecord, asText } from "@/shared/lib/wire/fields";

declare global {
  interface CredentialRequestOptions {
    otp?: { transport: string[] };
  }
}

/** Some phones hand over the code of an arriving SMS by themselves, once the user agrees. */
export function useSystemCode(requestId: string, onCode: (text: string) => void): void {
  const take = useEffectEvent(onCode);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each code that was sent is waited for anew
  useEffect(() => {
    if (!("OTPCredential" in window)) return;
    const waiting = new AbortController();
    navigator.credentials.get({ otp: { transport: ["sms"] }, signal: waiting.signal }).then(
      (credential) => {
        const code = asText(asRecord(credential)?.code);
        if (code && !waiting.signal.aborted) take(code);
      },
      () => {},
    );
    return () => waiting.abort();
  }, [requestId]);
}
