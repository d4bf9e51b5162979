import { useState } from "react";
import { createTextValidator } from "@/shared/lib/text/validators";
import AttachmentChipsStrip from "@/shared/ui/AttachmentChipsStrip";
import {
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
} from "@/shared/ui/Command";
import { CopyValueButton } from "@/shared/ui/CopyValueButton";
import { FileDropZone } from "@/shared/ui/FileDropZone";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { CodeBlock } from "@/shared/ui/markdown/CodeBlock";
import { SegmentBar } from "@/shared/ui/SegmentBar";
import { TextareaField } from "@/shared/ui/TextareaField";
import { ValidatedTextField } from "@/shared/ui/ValidatedTextField";
import { Sample } from "../Sample";

const validateName = createTextValidator({ requiredMessage: "Название не может быть пустым", maxLength: 50 });

function Fields() {
  const [name, setName] = useState("Запуск 4.0");
  const [reason, setReason] = useState("");
  return (
    <Sample title="Поля с проверкой" className="flex-col items-stretch">
      <ValidatedTextField label="Название" value={name} validate={validateName} onValueChange={setName} />
      <ValidatedTextField label="Ссылка" value="zapusk" error="Эта ссылка уже занята" />
      <TextareaField
        label="Что не так?"
        placeholder="Опишите проблему"
        value={reason}
        error={reason.length > 20 ? "Слишком длинно" : null}
        onValueChange={setReason}
      />
    </Sample>
  );
}

function Files() {
  const [files, setFiles] = useState([
    new File([""], "Смета на площадку.xlsx"),
    new File(
      [
        '<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64"><path fill="#e8b088" d="M0 0h64v64z"/></svg>',
      ],
      "Обложка.svg",
      { type: "image/svg+xml" },
    ),
    new File([""], "Съёмка.mp4", { type: "video/mp4" }),
  ]);
  return (
    <Sample title="Вложения и перетаскивание файлов" className="items-stretch">
      <FileDropZone
        isActive
        onFiles={(added) => setFiles([...files, ...added])}
        className="flex min-h-48 w-full flex-col justify-end rounded-xl border border-border p-3"
      >
        <AttachmentChipsStrip
          items={files.map((file, index) => ({
            id: file.name,
            name: file.name,
            type: file.type ? "media" : "file",
            file,
            badge: index === 2 ? "24 ч" : undefined,
            badgeHint: index === 2 ? "Будет доступен 24 часа после загрузки" : undefined,
          }))}
          onRemove={(id) => setFiles(files.filter((file) => file.name !== id))}
          footnote="Файлы больше 200 МБ уйдут загрузкой частями и будут доступны 24 часа после загрузки"
        />
      </FileDropZone>
    </Sample>
  );
}

export default function Blocks() {
  return (
    <div className="grid gap-3 md:grid-cols-2">
      <Fields />
      <Files />
      <Sample title="Код и копирование" className="flex-col items-stretch">
        <CodeBlock className="language-http" code={'POST /orders\n{ "city": "Казань", "items": 3 }'} />
        <span className="flex items-center gap-1">
          +7 900 123-45-67
          <CopyValueButton value="+79001234567" label="Скопировать номер" size="sm" />
        </span>
      </Sample>
      <Sample title="Доли">
        <SegmentBar
          className="w-full"
          segments={[
            { key: "left", weight: 62, tone: "bg-primary" },
            { key: "carried", weight: 14, tone: "bg-primary/65" },
            { key: "spent", weight: 24, tone: "bg-muted" },
          ]}
        />
      </Sample>
      <Sample title="Список с поиском">
        <Command className="w-72 rounded-xl border border-border bg-popover shadow-popover">
          <CommandInput placeholder="Поиск..." />
          <CommandList>
            <CommandEmpty>Не найдено</CommandEmpty>
            <CommandGroup heading="Участники">
              {["Анна Лебедева", "Тимур Ахметов", "София Ким"].map((name) => (
                <CommandItem key={name} value={name}>
                  {name}
                </CommandItem>
              ))}
            </CommandGroup>
          </CommandList>
        </Command>
      </Sample>
      <Sample title="Ошибка загрузки" className="justify-center">
        <LoadErrorState
          title="Не удалось загрузить чаты"
          description="Проверьте соединение и попробуйте ещё раз"
          onRetry={() => {}}
        />
      </Sample>
    </div>
  );
}
