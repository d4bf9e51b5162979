import { useLastGiven } from "@/shared/lib/react/useLastGiven";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";
import { type AppPurchasePrompt, purchasePromptTexts } from "./purchasePrompt";

interface AppPurchaseDialogProps {
  prompt: AppPurchasePrompt | null;
  isPending: boolean;
  onCancel: () => void;
  onConfirm: () => void;
}

export function AppPurchaseDialog({ prompt, isPending, onCancel, onConfirm }: AppPurchaseDialogProps) {
  const shown = useLastGiven(prompt);
  if (!shown) return null;
  const { title, paragraphs, emphasis, confirmLabel } = purchasePromptTexts(shown);
  return (
    <ConfirmDialog
      isOpen={prompt !== null}
      className="data-[size=default]:sm:max-w-[440px]"
      title={title}
      description={
        <span className="grid gap-2.5">
          {paragraphs.map((text) => (
            <Paragraph key={text} text={text} emphasis={emphasis} />
          ))}
        </span>
      }
      confirmLabel={confirmLabel}
      isDestructive={false}
      isConfirmLoading={isPending}
      onCancel={onCancel}
      onConfirm={onConfirm}
    />
  );
}

/** Other languages may put the price in other words: then the sentence stays plain. */
function Paragraph({ text, emphasis }: { text: string; emphasis?: string }) {
  const [before, after] = emphasis ? text.split(emphasis) : [];
  if (after === undefined) return <span>{text}</span>;
  return (
    <span className="text-foreground">
      {before}
      <b className="whitespace-nowrap font-semibold">{emphasis}</b>
      {after}
    </span>
  );
}
