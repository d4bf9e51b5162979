import { type ReactNode, useState } from "react";
import { appToast } from "@/shared/lib/toast";
import { Button } from "@/shared/ui/Button";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";
import { DestructiveConfirmDialog } from "@/shared/ui/dialogs/DestructiveConfirmDialog";
import { Modal } from "@/shared/ui/dialogs/Modal";
import { RefreshFailedBanner } from "@/shared/ui/dialogs/RefreshFailedBanner";
import { Sheet, SheetContent, SheetHeader, SheetTitle } from "@/shared/ui/Sheet";
import Toaster from "@/shared/ui/toaster/Toaster";
import { Sample } from "../Sample";

function Opener({
  label,
  children,
}: {
  label: string;
  children: (open: boolean, close: () => void) => ReactNode;
}) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <Button variant="outline" onClick={() => setIsOpen(true)}>
        {label}
      </Button>
      {children(isOpen, () => setIsOpen(false))}
    </>
  );
}

/** Fails the first time, as a server might. */
function SlowDeletion({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  const [isPending, setIsPending] = useState(false);
  const [error, setError] = useState<string>();
  return (
    <ConfirmDialog
      isOpen={isOpen}
      title="Удалить сообщение?"
      description="Сообщение будет удалено у всех участников чата. Действие необратимо."
      isConfirmLoading={isPending}
      errorMessage={error}
      onCancel={onClose}
      onConfirm={() => {
        setIsPending(true);
        setTimeout(() => {
          setIsPending(false);
          if (error) onClose();
          setError(error ? undefined : "Не удалось удалить сообщение");
        }, 1500);
      }}
    />
  );
}

const TOASTS = {
  Успех: () => appToast.success("Ссылка скопирована"),
  Ошибка: () => appToast.error("Не удалось обновить реакцию"),
  Предупреждение: () => appToast.warning("Слабая сеть", { description: "Звук может прерываться" }),
  "С действием": () =>
    appToast.withAction("info", "Чат удалён", { action: { label: "Отменить", onClick: () => {} } }),
  Ожидание: () => {
    appToast.progress("kit-archive", "Готовим архив…");
    setTimeout(() => appToast.settle("kit-archive", "success", "Архив готов"), 2500);
  },
};

export default function Dialogs() {
  return (
    <>
      <Sample title="Диалоги">
        <Opener label="Подтверждение">
          {(isOpen, close) => <SlowDeletion isOpen={isOpen} onClose={close} />}
        </Opener>
        <Opener label="Удаление">
          {(isOpen, close) => (
            <DestructiveConfirmDialog
              open={isOpen}
              title="Удалить папку"
              description="Команды и чаты останутся — исчезнет только группировка"
              error="Не удалось обновить папку"
              confirmLabel="Удалить папку"
              onConfirm={close}
              onClose={close}
            />
          )}
        </Opener>
        <Opener label="Окно">
          {(isOpen, close) => (
            <Modal isOpen={isOpen} onClose={close} title="Новая папка" subtitle="Видна только вам">
              Папка собирает команды и чаты.
            </Modal>
          )}
        </Opener>
        <Opener label="Просмотр">
          {(isOpen, close) => (
            <Modal isOpen={isOpen} onClose={close} ariaLabel="Просмотр" withContentContainer={false}>
              <div className="h-72 w-96 rounded-xl bg-chat-sage" />
            </Modal>
          )}
        </Opener>
      </Sample>
      <Sample title="Боковые панели">
        {(["right", "left", "top", "bottom"] as const).map((side) => (
          <Opener key={side} label={side}>
            {(isOpen, close) => (
              <Sheet open={isOpen} onOpenChange={close}>
                <SheetContent side={side}>
                  <SheetHeader>
                    <SheetTitle>Участники</SheetTitle>
                    <p className="text-muted-foreground">Трое в чате</p>
                  </SheetHeader>
                </SheetContent>
              </Sheet>
            )}
          </Opener>
        ))}
      </Sample>
      <Sample title="Уведомления">
        {Object.entries(TOASTS).map(([label, show]) => (
          <Button key={label} variant="secondary" onClick={show}>
            {label}
          </Button>
        ))}
      </Sample>
      <Sample title="Список не обновился">
        <RefreshFailedBanner onRetry={() => {}} />
      </Sample>
      <Toaster />
    </>
  );
}
