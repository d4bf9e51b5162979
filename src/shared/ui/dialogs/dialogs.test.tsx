import { act } from "react";
import { expect, test, vi } from "vitest";
import { Dialog, DialogContent } from "../Dialog";
import { Input } from "../Input";
import { showOnTestPage } from "../showOnTestPage";
import ConfirmDialog from "./ConfirmDialog";
import { DestructiveConfirmDialog } from "./DestructiveConfirmDialog";

const pressEscape = () =>
  act(async () => {
    document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
  });

const press = (text: string) =>
  act(async () => {
    const button = [...document.querySelectorAll("button")].find(({ textContent }) => textContent === text);
    if (!button) throw new Error(`No button "${text}"`);
    button.click();
  });

test.each([
  [
    "question",
    (isPending: boolean, onClose: () => void) => (
      <ConfirmDialog isOpen title="?" isConfirmLoading={isPending} onConfirm={() => {}} onCancel={onClose} />
    ),
  ],
  [
    "warning",
    (isPending: boolean, onClose: () => void) => (
      <DestructiveConfirmDialog open title="?" confirmLabel="Да" isPending={isPending} onClose={onClose} />
    ),
  ],
])("a running deletion can't be left half-way: %s", async (_, dialog) => {
  const onClose = vi.fn();
  const { show } = await showOnTestPage(dialog(true, onClose));
  await pressEscape();
  await press("Отмена");
  expect(onClose).not.toHaveBeenCalled();

  await show(dialog(false, onClose));
  await pressEscape();
  expect(onClose).toHaveBeenCalledOnce();
  await press("Отмена");
  expect(onClose).toHaveBeenCalledTimes(2);
});

test("a confirm button of a form submits that form and does nothing else", async () => {
  const onSubmit = vi.fn((event: { preventDefault: () => void }) => event.preventDefault());
  const onConfirm = vi.fn();
  await showOnTestPage(
    <>
      <form id="leave" onSubmit={onSubmit} />
      <DestructiveConfirmDialog
        open
        title="Выйти?"
        confirmLabel="Выйти"
        formId="leave"
        onConfirm={onConfirm}
        onClose={() => {}}
      />
    </>,
  );
  await press("Выйти");
  expect(onSubmit).toHaveBeenCalledOnce();
  expect(onConfirm).not.toHaveBeenCalled();
});

test("a press beside a dialog closes it, unless something was entered in it", async () => {
  const onOpenChange = vi.fn();
  const pressBeside = () =>
    act(async () => {
      const backdrop = document.querySelector("[data-slot=dialog-overlay]");
      for (const type of ["pointerdown", "mousedown", "pointerup", "mouseup", "click"]) {
        backdrop?.dispatchEvent(new MouseEvent(type, { bubbles: true }));
      }
    });
  await showOnTestPage(
    <Dialog open onOpenChange={onOpenChange}>
      <DialogContent>
        <Input />
      </DialogContent>
    </Dialog>,
  );
  await pressBeside();
  expect(onOpenChange).toHaveBeenCalledOnce();
  await act(async () => {
    document.querySelector("input")?.dispatchEvent(new Event("input", { bubbles: true }));
  });
  await pressBeside();
  expect(onOpenChange).toHaveBeenCalledOnce();
  await pressEscape();
  expect(onOpenChange).toHaveBeenCalledTimes(2);
});
