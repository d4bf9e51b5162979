import { ScrollArea } from "@base-ui/react/scroll-area";
import { Bell, MessageCircle, Phone, Search } from "lucide-react";
import { Button } from "@/shared/ui/Button";
import { Card, CardContent, CardDescription, CardFooter, CardHeader, CardTitle } from "@/shared/ui/Card";
import {
  BUBBLE_BODY_CLASS,
  BUBBLE_COLUMN_CLASS,
  BUBBLE_ROW_CLASS,
  BUBBLE_SURFACE_CLASS,
  CHAT_HEADER_PILL_CLASS,
  CHAT_HEADER_SEARCH_FIELD_CLASS,
  MESSAGE_LIST_PADDING_CLASS,
} from "@/shared/ui/chatStyles";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import {
  NAV_ITEM_ACTIVE_CLASS,
  NAV_ITEM_BASE_CLASS,
  NAV_ITEM_CALL_ACTIVE_CLASS,
  NAV_ITEM_IDLE_CLASS,
} from "@/shared/ui/navRow";
import { ScrollBar } from "@/shared/ui/ScrollBar";
import { Tabs, TabsContent, TabsList, TabsTrigger } from "@/shared/ui/Tabs";
import { Sample } from "../Sample";

const TABS = ["Чаты", "Участники", "Права"];

export default function Surfaces() {
  return (
    <>
      <Sample title="Вкладки" className="flex-col items-stretch gap-6">
        {(["line", "default"] as const).map((variant) => (
          <Tabs key={variant} defaultValue="Чаты">
            <TabsList variant={variant} aria-label={`Вкладки: ${variant}`}>
              {TABS.map((tab) => (
                <TabsTrigger key={tab} value={tab}>
                  {tab}
                </TabsTrigger>
              ))}
              <TabsTrigger value="log" disabled>
                Журнал
              </TabsTrigger>
            </TabsList>
            {TABS.map((tab) => (
              <TabsContent key={tab} value={tab}>
                {tab}: содержимое
              </TabsContent>
            ))}
          </Tabs>
        ))}
      </Sample>
      <div className="grid gap-3 sm:grid-cols-2">
        <Card>
          <CardHeader>
            <CardTitle>Команда</CardTitle>
            <CardDescription>12 участников</CardDescription>
          </CardHeader>
          <CardContent>Мобильное приложение</CardContent>
          <CardFooter>
            <Button size="sm">Открыть</Button>
          </CardFooter>
        </Card>
        <Sample title="Строки списков" className="flex-col items-stretch gap-0.5">
          {[
            { name: "Обычная", Icon: MessageCircle, look: NAV_ITEM_IDLE_CLASS },
            { name: "Открытая", Icon: Bell, look: NAV_ITEM_ACTIVE_CLASS },
            {
              name: "Вы в звонке",
              Icon: Phone,
              look: `${NAV_ITEM_ACTIVE_CLASS} ${NAV_ITEM_CALL_ACTIVE_CLASS}`,
            },
          ].map(({ name, Icon, look }) => (
            <button key={name} type="button" className={mergeClassNames(NAV_ITEM_BASE_CLASS, look)}>
              <Icon className="size-4" />
              {name}
            </button>
          ))}
        </Sample>
      </div>
      <Sample title="Шапка и сообщения" className="block p-0">
        <div className="flex gap-2 border-b pb-3">
          <span className={mergeClassNames(CHAT_HEADER_PILL_CLASS, "px-3")}>Запуск 4.0</span>
          <button type="button" className={CHAT_HEADER_SEARCH_FIELD_CLASS}>
            <Search className="size-4" />
            Поиск
          </button>
        </div>
        <ScrollArea.Root className="h-32 rounded-xl bg-background">
          <ScrollArea.Viewport className="h-full">
            <div className={mergeClassNames("flex flex-col gap-2", MESSAGE_LIST_PADDING_CLASS)}>
              {["Доброе утро!", "Третий экран готов, гляньте, пожалуйста", "Смотрю", "Спасибо"].map(
                (text) => (
                  <div key={text} className={BUBBLE_ROW_CLASS}>
                    <div className={BUBBLE_COLUMN_CLASS}>
                      <div className={mergeClassNames(BUBBLE_BODY_CLASS, BUBBLE_SURFACE_CLASS)}>{text}</div>
                    </div>
                  </div>
                ),
              )}
            </div>
          </ScrollArea.Viewport>
          <ScrollBar />
        </ScrollArea.Root>
      </Sample>
    </>
  );
}
