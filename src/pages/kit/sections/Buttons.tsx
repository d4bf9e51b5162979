import { Copy, LoaderCircle, Phone, Plus, Search, Settings, Tag, X } from "lucide-react";
import { Badge } from "@/shared/ui/Badge";
import { Button } from "@/shared/ui/Button";
import { CHAT_HEADER_NEUTRAL_BUTTON_CLASS, CHAT_HEADER_ROUND_BUTTON_CLASS } from "@/shared/ui/chatStyles";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { Sample } from "../Sample";

const BUTTONS = [
  ["default", "Отправить"],
  ["secondary", "Добавить"],
  ["outline", "Отмена"],
  ["ghost", "Позже"],
  ["destructive", "Удалить"],
  ["link", "Подробнее"],
] as const;

const STATES = [
  { name: "Обычная", props: {} },
  { name: "Наведение", props: { "data-shown": "hover" } },
  { name: "Фокус", props: { "data-shown": "focus-visible" } },
  { name: "Ожидание", props: { "aria-busy": true } },
  { name: "Недоступна", props: { disabled: true } },
];

export default function Buttons() {
  return (
    <>
      <Sample title="Кнопки" className="gap-x-8 items-start">
        {STATES.map(({ name, props }) => (
          <div key={name} className="flex flex-col items-start gap-2.5">
            <span className="text-muted-foreground text-xs">{name}</span>
            {BUTTONS.map(([variant, label]) => (
              <Button key={variant} variant={variant} {...props}>
                {props["aria-busy"] && <LoaderCircle className="animate-spin" />}
                {label}
              </Button>
            ))}
          </div>
        ))}
      </Sample>
      <Sample title="Размеры и кнопки со знаком">
        <Button size="lg">Получить код</Button>
        <Button>Сохранить</Button>
        <Button size="sm">Принять</Button>
        <Button size="icon" variant="secondary" aria-label="Добавить">
          <Plus />
        </Button>
        <Button size="icon-sm" variant="ghost" aria-label="Закрыть">
          <X />
        </Button>
        <Button size="icon-xs" variant="ghost" aria-label="Копировать">
          <Copy />
        </Button>
        <TooltipIconButton tooltip="Настройки">
          <Settings />
        </TooltipIconButton>
        <button type="button" aria-label="Поиск" className={CHAT_HEADER_ROUND_BUTTON_CLASS}>
          <Search className="size-[18px]" />
        </button>
        <button
          type="button"
          aria-label="Позвонить"
          className={mergeClassNames(CHAT_HEADER_ROUND_BUTTON_CLASS, CHAT_HEADER_NEUTRAL_BUTTON_CLASS)}
        >
          <Phone className="size-[18px]" />
        </button>
      </Sample>
      <Sample title="Метки">
        <Badge>Новое</Badge>
        <Badge variant="secondary">
          <Tag />
          релиз 4.0
        </Badge>
        <Badge variant="destructive">Просрочено</Badge>
        <Badge variant="outline">Черновик</Badge>
        <Badge variant="ghost">Архив</Badge>
        <Badge variant="link" render={<a href="#Buttons">Ссылка</a>} />
      </Sample>
    </>
  );
}
