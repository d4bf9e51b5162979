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

export default function Buttons() {
  return (
    <>
      <Sample title="Кнопки" className="grid grid-cols-2 justify-items-start sm:grid-cols-3 lg:grid-cols-6">
        {BUTTONS.map(([variant, label]) => (
          <Button key={variant} variant={variant}>
            {label}
          </Button>
        ))}
        {BUTTONS.map(([variant, label]) => (
          <Button key={variant} variant={variant} aria-busy>
            <LoaderCircle className="animate-spin" />
            {label}
          </Button>
        ))}
        {BUTTONS.map(([variant, label]) => (
          <Button key={variant} variant={variant} disabled>
            {label}
          </Button>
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
