import { Sticker } from "lucide-react";
import { useEffect } from "react";
import { useNavigate, useParams } from "react-router";
import { openStickerPackByName } from "@/features/stickers/dialogStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { EmptyState } from "@/shared/ui/EmptyState";
import { PageSkeleton } from "@/shared/ui/placeholders/PageSkeleton";

const SHORT_NAME = /^\w{5,64}$/;

/** A link to a pack shows it over the chats. */
export default function StickerLinkPage() {
  const { t } = useI18n();
  const { shortName = "" } = useParams();
  const navigate = useNavigate();
  const isValid = SHORT_NAME.test(shortName);
  useEffect(() => {
    if (!isValid) return;
    void navigate("/", { replace: true });
    openStickerPackByName(shortName);
  }, [isValid, shortName, navigate]);
  if (!isValid) return <EmptyState icon={Sticker} title={t("Ссылка на пак неверна")} className="h-full" />;
  return <PageSkeleton variant="content" />;
}
