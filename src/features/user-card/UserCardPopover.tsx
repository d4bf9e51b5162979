import { useState } from "react";
import { Lightbox, type LightboxItem } from "@/shared/ui/Lightbox";
import { CardPopover } from "./CardPopover";
import type { CardPlace } from "./CardTrigger";
import { UserCard } from "./UserCard";
import type { Person } from "./UserCardTrigger";

/** The card of a person, and their photo in full size, which outlasts the card. */
export default function UserCardPopover({ place, ...person }: Person & { place: CardPlace }) {
  const [photo, setPhoto] = useState<LightboxItem | null>(null);
  const close = () => place.onOpenChange(false);
  const openPhoto = (src: string, name: string) => {
    close();
    // The viewer gives the focus back to where it found it, and the card is gone by then.
    place.trigger.current?.focus();
    requestAnimationFrame(() => setPhoto({ id: "avatar", type: "image", src, status: "ready", alt: name }));
  };
  return (
    <>
      <CardPopover {...place}>
        <UserCard {...person} onOpenPhoto={openPhoto} onClose={close} />
      </CardPopover>
      {photo && (
        <Lightbox items={[photo]} index={0} onIndexChange={() => {}} onClose={() => setPhoto(null)} />
      )}
    </>
  );
}
