import {
  Copy,
  CornerUpLeft,
  File,
  Image,
  ListChecks,
  Pencil,
  Pin,
  Smile,
  Square,
  Trash2,
} from "lucide-react";
import { useState } from "react";
import { Button } from "@/shared/ui/Button";
import {
  ContextMenu,
  ContextMenuCheckboxItem,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuSeparator,
  ContextMenuShortcut,
  ContextMenuSub,
  ContextMenuSubContent,
  ContextMenuSubTrigger,
  ContextMenuTrigger,
} from "@/shared/ui/ContextMenu";
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "@/shared/ui/Dialog";
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";
import { Input } from "@/shared/ui/Input";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { Sample } from "../Sample";

export default function Layers() {
  return (
    <Sample title="Меню и окна">
      <AttachMenu />
      <MessageMenu />
      <Popover>
        <PopoverTrigger render={<Button variant="outline">Сортировка</Button>} />
        <PopoverContent aria-label="Сортировка">
          <p className="font-semibold">Сортировка</p>
          <Input aria-label="Поле" placeholder="Поле" />
        </PopoverContent>
      </Popover>
      <InviteDialog />
    </Sample>
  );
}

function AttachMenu() {
  const [order, setOrder] = useState("name");
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="outline">Прикрепить</Button>} />
      <DropdownMenuContent className="w-60">
        <DropdownMenuItem>
          <Image />
          Фото или видео
        </DropdownMenuItem>
        <DropdownMenuItem>
          <File />
          Файл
        </DropdownMenuItem>
        <DropdownMenuItem inset>Без знака</DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem disabled>
          <Square />
          Поделиться приложением
        </DropdownMenuItem>
        <DropdownMenuCheckboxItem defaultChecked>
          <ListChecks />
          Список задач
        </DropdownMenuCheckboxItem>
        <DropdownMenuSub>
          <DropdownMenuSubTrigger inset>Порядок</DropdownMenuSubTrigger>
          <DropdownMenuSubContent>
            <DropdownMenuRadioGroup value={order} onValueChange={setOrder}>
              <DropdownMenuRadioItem value="name">По названию</DropdownMenuRadioItem>
              <DropdownMenuRadioItem value="date">По дате</DropdownMenuRadioItem>
            </DropdownMenuRadioGroup>
          </DropdownMenuSubContent>
        </DropdownMenuSub>
        <DropdownMenuGroup>
          <DropdownMenuLabel>Опасно</DropdownMenuLabel>
          <DropdownMenuItem variant="destructive">
            <Trash2 />
            Удалить всё
          </DropdownMenuItem>
        </DropdownMenuGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

function MessageMenu() {
  return (
    <ContextMenu>
      <ContextMenuTrigger className="rounded-lg border border-dashed px-3 py-1.5 text-muted-foreground">
        Правый щелчок
      </ContextMenuTrigger>
      <ContextMenuContent className="w-60">
        <ContextMenuItem>
          <CornerUpLeft />
          Ответить
          <ContextMenuShortcut>⌘R</ContextMenuShortcut>
        </ContextMenuItem>
        <ContextMenuItem>
          <Pencil />
          Изменить
        </ContextMenuItem>
        <ContextMenuCheckboxItem defaultChecked>
          <Pin />
          Закреплено
        </ContextMenuCheckboxItem>
        <ContextMenuItem disabled>
          <Copy />
          Копировать текст
        </ContextMenuItem>
        <ContextMenuItem inset>Без знака</ContextMenuItem>
        <ContextMenuSeparator />
        <ContextMenuSub>
          <ContextMenuSubTrigger>
            <Smile />
            2/5 реакций
          </ContextMenuSubTrigger>
          <ContextMenuSubContent>
            <ContextMenuItem>Анна Лебедева</ContextMenuItem>
            <ContextMenuItem>Илья Новиков</ContextMenuItem>
          </ContextMenuSubContent>
        </ContextMenuSub>
        <ContextMenuItem variant="destructive">
          <Trash2 />
          Удалить
        </ContextMenuItem>
      </ContextMenuContent>
    </ContextMenu>
  );
}

function InviteDialog() {
  const [isOpen, setIsOpen] = useState(false);
  const close = () => setIsOpen(false);
  return (
    <>
      <Button onClick={() => setIsOpen(true)}>Пригласить</Button>
      <Dialog open={isOpen} onOpenChange={setIsOpen}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>Пригласить в чат</DialogTitle>
            <DialogDescription>Новые участники увидят всю историю чата.</DialogDescription>
          </DialogHeader>
          <Input aria-label="Название чата" placeholder="Необязательно" />
          <DialogFooter>
            <Button variant="outline" onClick={close}>
              Отмена
            </Button>
            <Button onClick={close}>Пригласить</Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    </>
  );
}
