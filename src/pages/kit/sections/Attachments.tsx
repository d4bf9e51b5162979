import { AppWindow, FileText, Image, Link2 } from "lucide-react";
import { useState } from "react";
import { MemoryRouter } from "react-router";
import type { MessageAttachment } from "@/entities/attachments/records";
import { type AttachmentSource, AttachmentSourceProvider } from "@/entities/attachments/sourceOverride";
import { SAMPLE_THREAD_ID } from "@/features/sample-conversation/sampleMessages";
import { SampleThread } from "@/features/sample-conversation/sampleThread";
import { ApiError } from "@/shared/lib/http/ApiError";
import { AttachmentFileCard } from "@/widgets/attachments/AttachmentFileCard";
import { AttachmentRow } from "@/widgets/attachments/AttachmentRow";
import { AttachmentTypeTabs } from "@/widgets/attachments/AttachmentTypeTabs";
import { MediaGrid } from "@/widgets/attachments/MediaGrid";
import MessageAttachments from "@/widgets/attachments/MessageAttachments";
import { useMediaPreview } from "@/widgets/attachments/useMediaPreview";
import { MediaPlayerBar } from "@/widgets/playback/MediaPlayerBar";
import { Sample } from "../Sample";

const HOUR = 3_600_000;
const PLACE = { teamId: "default", threadId: SAMPLE_THREAD_ID };

const picture = (name: string, width: number, height: number, rest: Partial<MessageAttachment> = {}) => ({
  id: `${name}-${width}x${height}`,
  type: "media" as const,
  name,
  extension: "png",
  width,
  height,
  ...rest,
});
const file = (name: string, extension: string, size: number, rest: Partial<MessageAttachment> = {}) => ({
  id: `${name}.${extension}`,
  type: "file" as const,
  name,
  extension,
  size,
  ...rest,
});

const PICTURES = [
  picture("Первый экран", 600, 600),
  picture("Окно", 800, 500),
  picture("График", 500, 500),
  picture("Набросок", 400, 700),
  picture("Площадка", 900, 600),
  picture("Чек", 500, 900),
];
const VOICE = file("voice-1-18", "wav", 96_000);

const MESSAGES: { title: string; attachments: MessageAttachment[] }[] = [
  { title: "Альбом", attachments: PICTURES.slice(0, 3) },
  {
    title: "Одна картинка",
    attachments: [picture("Панорама", 1200, 500, { expiresAt: Date.now() + 5 * HOUR })],
  },
  { title: "Голосовое и звук", attachments: [VOICE, file("Песня", "wav", 320_000)] },
  {
    title: "Файлы",
    attachments: [
      file("Смета на площадку", "xlsx", 49_152),
      file("Пропуск", "txt", 1536, { expiresAt: Date.now() + HOUR / 2 }),
      file("Старый пропуск", "txt", 1536, { expiresAt: 1 }),
      file("Съёмка площадки", "mp4", 96_000_000, { uploadStatus: "UPLOADING" }),
      file("Анна Лебедева", "vcf", 200),
      file("Площадка", "vcf", 200),
    ],
  },
  {
    title: "Чего нет",
    attachments: [
      picture("deleted", 320, 200),
      picture("failed", 320, 200),
      picture("Готовится", 320, 200, { uploadStatus: "UPLOADING" }),
    ].map((attachment) => ({ ...attachment, extension: "gif" })),
  },
];

const CARDS: Record<string, string> = {
  "Анна Лебедева.vcf": "BEGIN:VCARD\nFN:Анна Лебедева\nTEL:+7 900 000-00-77\nEND:VCARD",
  "Площадка.vcf": "BEGIN:VCARD\nFN:Площадка\nGEO:55.75;37.61\nADR:;;Садовая, 12;Москва\nEND:VCARD",
};

/** Draws and plays what the samples above are named after. */
const SOURCE: AttachmentSource = {
  scope: "kit",
  async fetchBlob(id) {
    const url = `/attachments/${id}`;
    if (id.startsWith("deleted"))
      throw new ApiError({ status: 404, url, message: "Нет файла", errorCode: "ATTACHMENT_NOT_FOUND" });
    if (id.startsWith("failed")) throw new ApiError({ status: 400, url, message: "Ошибка" });
    const card = CARDS[id];
    if (card) return new Blob([card]);
    if (id.endsWith(".wav")) return new Blob([tone(18)], { type: "audio/wav" });
    const [width = 1, height = 1] = /(\d+)x(\d+)$/.exec(id)?.slice(1).map(Number) ?? [];
    return new Blob([draw(id.length, width, height)], { type: "image/svg+xml" });
  },
};

function draw(seed: number, width: number, height: number): string {
  const hue = (seed * 47) % 360;
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <rect width="100%" height="100%" fill="hsl(${hue} 55% 72%)"/>
    <circle cx="65%" cy="30%" r="9%" fill="#fff8e6"/>
    <ellipse cx="30%" cy="105%" rx="60%" ry="45%" fill="hsl(${hue} 40% 48%)"/>
    <ellipse cx="90%" cy="110%" rx="60%" ry="40%" fill="hsl(${hue} 45% 34%)"/>
  </svg>`;
}

function tone(seconds: number): ArrayBuffer {
  const rate = 8000;
  const samples = seconds * rate;
  const bytes = new DataView(new ArrayBuffer(44 + samples));
  const write = (at: number, text: string) =>
    [...text].forEach((letter, index) => {
      bytes.setUint8(at + index, letter.charCodeAt(0));
    });
  write(0, "RIFF");
  bytes.setUint32(4, 36 + samples, true);
  write(8, "WAVEfmt ");
  for (const [at, value] of [
    [16, 16],
    [24, rate],
    [28, rate],
    [40, samples],
  ] as const)
    bytes.setUint32(at, value, true);
  for (const [at, value] of [
    [20, 1],
    [22, 1],
    [32, 1],
    [34, 8],
  ] as const)
    bytes.setUint16(at, value, true);
  write(36, "data");
  for (let index = 0; index < samples; index++) {
    const loudness = 30 * Math.abs(Math.sin(index / 2500));
    bytes.setUint8(44 + index, 128 + loudness * Math.sin(index / 4));
  }
  return bytes.buffer;
}

function Bubbles({ isOwn }: { isOwn: boolean }) {
  const { openPreview, preview } = useMediaPreview(PLACE);
  const look = isOwn
    ? "bg-bubble-own [--inset-hover:color-mix(in_srgb,var(--card)_65%,transparent)] [--inset:color-mix(in_srgb,var(--card)_45%,transparent)]"
    : "bg-bubble-other";
  return (
    <div className="flex min-w-0 flex-col items-start gap-2">
      {MESSAGES.map(({ title, attachments }) => (
        <div key={title} className={`flex max-w-full flex-col rounded-bubble px-3.5 py-2 ${look}`}>
          <MessageAttachments
            {...PLACE}
            messageId={title}
            authorName="Илья Новиков"
            attachments={attachments}
            onOpenPreview={openPreview}
            onRemove={isOwn ? () => {} : undefined}
          />
        </div>
      ))}
      {preview}
    </div>
  );
}

const TABS = [
  { value: "media", label: "Медиа", icon: Image, count: 124 },
  { value: "files", label: "Файлы", icon: FileText, count: 8 },
  { value: "links", label: "Ссылки", icon: Link2, count: 11 },
  { value: "apps", label: "Приложения", icon: AppWindow },
] as const;

const CALL: MessageAttachment = { ...VOICE, type: "media", name: "Запись звонка" };
const LISTED = [...PICTURES, CALL].map((attachment) => ({ ...attachment, fromMessageId: "sample-row-1" }));

function Lists() {
  const [kind, setKind] = useState<(typeof TABS)[number]["value"]>("media");
  const tabs = { items: TABS, value: kind, onChange: setKind };
  const files = MESSAGES[3]?.attachments.slice(0, 4) ?? [];
  return (
    <div className="flex w-[283px] max-w-full flex-col gap-2">
      <AttachmentTypeTabs {...tabs} variant="segmented" />
      <AttachmentTypeTabs {...tabs} ariaLabel="Типы вложений, строкой" />
      <MediaGrid {...PLACE} className="p-0" attachments={LISTED} />
      {(["flat", "card"] as const).map((variant) => (
        <div key={variant}>
          {files.map((attachment) => (
            <AttachmentFileCard
              key={attachment.id}
              {...PLACE}
              attachment={{ ...attachment, createdAt: 1_770_902_640 }}
              variant={variant}
            />
          ))}
          <AttachmentRow
            icon={Link2}
            title="journal.example/launch"
            meta="12 февр. 2026 г., 16:24"
            href="https://journal.example/launch"
            variant={variant}
            accent
          />
        </div>
      ))}
    </div>
  );
}

export default function Attachments() {
  const ground = "-m-2 block rounded-xl bg-background p-2 [--under:var(--background)]";
  return (
    <MemoryRouter>
      <AttachmentSourceProvider value={SOURCE}>
        <SampleThread>
          <MediaPlayerBar />
          <div className="flex flex-wrap items-start gap-4 *:max-w-full">
            <Sample title="Файлы в чужих сообщениях" className={ground}>
              <Bubbles isOwn={false} />
            </Sample>
            <Sample title="Файлы в своих" className={ground}>
              <Bubbles isOwn />
            </Sample>
            <Sample title="Файлы чата">
              <Lists />
            </Sample>
          </div>
        </SampleThread>
      </AttachmentSourceProvider>
    </MemoryRouter>
  );
}
