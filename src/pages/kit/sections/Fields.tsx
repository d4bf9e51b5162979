import { Search, X } from "lucide-react";
import { Button } from "@/shared/ui/Button";
import { Checkbox } from "@/shared/ui/Checkbox";
import { FieldFrame } from "@/shared/ui/FieldFrame";
import { Input } from "@/shared/ui/Input";
import {
  InputGroup,
  InputGroupAddon,
  InputGroupInput,
  InputGroupText,
  InputGroupTextarea,
} from "@/shared/ui/InputGroup";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "@/shared/ui/Select";
import { Switch } from "@/shared/ui/Switch";
import { Textarea } from "@/shared/ui/Textarea";
import { Sample } from "../Sample";

const TEAMS = { mobile: "Мобильное приложение", design: "Дизайн", support: "Поддержка клиентов" };

interface TeamSelectProps {
  label: string;
  size?: "sm";
  value?: keyof typeof TEAMS;
  disabled?: boolean;
}

function TeamSelect({ label, value, ...trigger }: TeamSelectProps) {
  return (
    <FieldFrame label={label}>
      <Select items={TEAMS} defaultValue={value}>
        <SelectTrigger aria-label={label} {...trigger} className="w-full">
          <SelectValue placeholder="Не выбрана" />
        </SelectTrigger>
        <SelectContent>
          {Object.entries(TEAMS).map(([team, name]) => (
            <SelectItem key={team} value={team} disabled={team === "support"}>
              {name}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </FieldFrame>
  );
}

export default function Fields() {
  return (
    <>
      <Sample title="Поля" className="grid grid-cols-1 items-start sm:grid-cols-2">
        <FieldFrame label="Название чата">
          <Input defaultValue="Запуск 4.0" />
        </FieldFrame>
        <FieldFrame label="В фокусе">
          <Input data-shown="focus-visible" defaultValue="Дизайн-ревью" />
        </FieldFrame>
        <FieldFrame label="Имя" message="Введите имя">
          <Input aria-invalid placeholder="Имя" />
        </FieldFrame>
        <FieldFrame label="Недоступно">
          <Input disabled defaultValue="Садовая, 12" />
        </FieldFrame>
        <TeamSelect label="Команда" value="mobile" />
        <TeamSelect label="Пустой список" data-shown="focus-visible" />
        <TeamSelect label="Маленький список" size="sm" value="design" />
        <TeamSelect label="Недоступный список" value="support" disabled />
        <InputGroup>
          <InputGroupAddon>
            <Search />
          </InputGroupAddon>
          <InputGroupInput aria-label="Поиск" placeholder="Поиск..." />
          <InputGroupAddon align="inline-end">
            <Button size="icon-xs" variant="ghost" aria-label="Очистить">
              <X />
            </Button>
          </InputGroupAddon>
        </InputGroup>
        <InputGroup>
          <InputGroupInput aria-label="Сумма" aria-invalid defaultValue="12 000" />
          <InputGroupAddon align="inline-end">
            <InputGroupText>₽</InputGroupText>
          </InputGroupAddon>
        </InputGroup>
        <Textarea
          aria-label="Описание"
          defaultValue="Готовим выпуск 26 февраля. План и ответственные закреплены в чате."
        />
        <InputGroup>
          <InputGroupTextarea aria-label="Ответ" placeholder="Ответ" />
          <InputGroupAddon align="block-end">
            <InputGroupText>До 500 знаков</InputGroupText>
            <Button size="sm" className="ml-auto">
              Ответить
            </Button>
          </InputGroupAddon>
        </InputGroup>
      </Sample>
      <Sample title="Переключатели" className="gap-6">
        <Switch aria-label="Звук" defaultChecked />
        <Switch aria-label="Уведомления" />
        <Switch aria-label="В фокусе" data-shown="focus-visible" />
        <Switch aria-label="Включено, недоступно" defaultChecked disabled />
        <Switch aria-label="Неверно" aria-invalid />
        <Switch aria-label="Маленький" size="sm" defaultChecked />
        <Checkbox aria-label="Согласие" defaultChecked />
        <Checkbox aria-label="Рассылка" />
        <Checkbox aria-label="В фокусе" data-shown="focus-visible" />
        <Checkbox aria-label="Отмечено, недоступно" defaultChecked disabled />
        <Checkbox aria-label="Нужно отметить" aria-invalid />
      </Sample>
    </>
  );
}
