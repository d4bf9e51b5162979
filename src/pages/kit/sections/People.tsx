import { useState } from "react";
import { InviteLinksList } from "@/features/invite-links/InviteLinksList";
import { copyTextToClipboard } from "@/shared/lib/platform/copyTextToClipboard";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { OnlineAvatar } from "@/shared/ui/avatar/OnlineAvatar";
import { ParticipantAvatarStack } from "@/shared/ui/avatar/ParticipantAvatarStack";
import { Sample } from "../Sample";

const NAMES = [
  "Вера Соколова",
  "Анна Лебедева",
  "Илья Новиков",
  "Мария Кузнецова",
  "Тимур Ахметов",
  "София Ким",
  "Ольга Сергеева",
  "Павел Зимин",
  "Руслан Сафин",
  "Екатерина Волкова",
  "Артём Белов",
  "Дина Мусина",
];

const PHOTO = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8"><path fill="#d9d3e3" d="M0 0h8v8H0z"/><circle cx="4" cy="3.200" r="1.600" fill="#c98d64"/><path fill="#34455a" d="M1 8a3 3 0 0 1 6 0"/></svg>',
)}`;

const PARTICIPANTS = NAMES.slice(0, 7).map((name, index) => ({
  id: name,
  name,
  isPhone: index === 1,
  avatarUrl: index === 2 ? PHOTO : null,
}));

const LINKS = ["k7Qd2mXw", "p3Rt8sLz"].map((key) => ({
  key,
  url: `https://quillo.example/invite/chat/${key}?id=42`,
}));

function Invites() {
  const [links, setLinks] = useState(LINKS);
  return (
    <Sample title="Приглашения" className="flex-col flex-nowrap items-stretch">
      <InviteLinksList
        links={links}
        generateLabel="Создать ссылку на 24 часа"
        onGenerate={() => setLinks(LINKS)}
        onDelete={(key) => setLinks(links.filter((link) => link.key !== key))}
        onCopy={(url) => void copyTextToClipboard(url)}
      />
    </Sample>
  );
}

export default function People() {
  return (
    <>
      <Sample title="Люди">
        {(["xs", "sm", "md", "lg", "xl", "2xl"] as const).map((size, index) => (
          <OnlineAvatar key={size} size={size} name={NAMES[index]} isOnline />
        ))}
        <OnlineAvatar size="2xl" name="София Ким" avatarUrl={PHOTO} isOnline />
        <OnlineAvatar size="lg" name="Картинка пропала" avatarUrl="data:image/png,broken" isOnline={false} />
        <OnlineAvatar size="lg" isOnline={false} />
        <span className="ml-auto grid grid-cols-6 gap-1.5">
          {NAMES.map((name) => (
            <OnlineAvatar key={name} size="sm" name={name} isOnline={false} />
          ))}
        </span>
      </Sample>
      <Sample title="Участники">
        <ParticipantAvatarStack participants={PARTICIPANTS} />
        <ParticipantAvatarStack participants={PARTICIPANTS} size="xs" maxVisible={2} />
        <ParticipantAvatarStack participants={PARTICIPANTS.slice(0, 1)} size="xs" />
      </Sample>
      <Invites />
      <Sample title="Приложения">
        {["calendar", "tasks", "mail", "notes", "sales", "wiki", "crm"].map((appId, index) => (
          <AppAvatar
            key={appId}
            appId={appId}
            fallbackName={index % 2 ? appId : null}
            className="size-11 rounded-xl"
            iconClassName={index % 2 ? "text-sm" : "size-5"}
          />
        ))}
      </Sample>
    </>
  );
}
