/*
 * Searches the sticker catalogue and lists what it finds, page by page. The typed text reaches the
 * query only after a pause, and the pages loaded so far are joined into one list. Without any data
 * the place is taken by a message or a placeholder, depending on the query's error.
 */
import { Sticker } from "lucide-react";
import { useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useDebouncedValue } from "@/shared/lib/react/useDebouncedValue";
import { EmptyState } from "@/shared/ui/EmptyState";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { ChatPickerSearchField } from "@/shared/ui/pickers/ChatPickerSearchField";
import { ShowMoreButton } from "@/shared/ui/ShowMoreButton";
import { isStickerApiUnavailable } from "./api";
import { useStickerCatalog } from "./queries";
import { StickerPackRow, StickerPackRowsLoading } from "./StickerPackRow";

/**
 * Typing a word within this pause between letters leads to one search, not one for each letter.
 */
const SEARCH_DELAY_MS = 300;

/** All packs that one can add. */
export function StickerCatalog() {
  const { t } = useI18n();
  const [text, setText] = useState("");
  const search = useDebouncedValue(text, SEARCH_DELAY_MS);
  const catalog = useStickerCatalog(search);
  // Undefined until a first page has come, which is different from an empty array: that means an
  // answer without packs.
  const packs = catalog.data?.pages.flatMap(({ items }) => items);

  // The field shows the text at once, while the empty message goes by the delayed search that the
  // list belongs to. Errors are shown only without packs, so a failed further page leaves the list
  // in place.
  return (
    <>
      <ChatPickerSearchField
        value={text}
        onChange={setText}
        placeholder={t("Название пака или эмодзи")}
        ariaLabel={t("Поиск паков")}
        showEnterHint={false}
      />
      <div className="-mx-2 min-h-0 flex-1 overflow-y-auto overscroll-contain px-2">
        {packs?.map((pack) => (
          <StickerPackRow key={pack.id} pack={pack} />
        ))}
        {packs?.length === 0 && (
          <EmptyState
            icon={Sticker}
            title={search.trim() ? t("Ничего не нашлось") : t("В каталоге пока нет паков")}
          />
        )}
        {!packs &&
          (isStickerApiUnavailable(catalog.error) ? (
            <EmptyState icon={Sticker} title={t("Стикеры пока недоступны на этом сервере")} />
          ) : catalog.isError ? (
            <LoadErrorState
              title={t("Не удалось загрузить каталог")}
              onRetry={() => void catalog.refetch()}
            />
          ) : (
            <StickerPackRowsLoading label={t("Загружаем каталог")} />
          ))}
        <ShowMoreButton list={catalog} variant="secondary" className="mt-2 w-full" />
      </div>
    </>
  );
}
