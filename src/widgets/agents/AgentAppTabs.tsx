import { type ReactNode, useState } from "react";
import { agentSettingsUrl } from "@/entities/agents/addresses";
import type { AgentApp } from "@/entities/agents/agentApp";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { MarkdownArticle } from "@/shared/ui/markdown/MarkdownArticle";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Tabs, TabsContent, TabsList, TabsTrigger } from "@/shared/ui/Tabs";
import { BuilderAppFrame } from "./BuilderAppFrame";

interface AgentAppTabsProps {
  teamId: string;
  agentId: string;
  app: AgentApp;
  hasSettings: boolean;
  hasAbout: boolean;
  /** Stands above all; gets the tabs when there is more than one. */
  header: (tabs: ReactNode) => ReactNode;
  /** Of what stands below. */
  className?: string;
}

/** The page of an agent, the one on which it is set up, and what its maker says of it. */
export function AgentAppTabs({
  teamId,
  agentId,
  app,
  hasSettings,
  hasAbout,
  header,
  className,
}: AgentAppTabsProps) {
  const { t } = useI18n();
  const [chosen, setChosen] = useState("app");
  const settingsUrl = hasSettings ? agentSettingsUrl(app.url) : null;
  const about = hasAbout ? app.about : null;
  const labels = {
    app: t("Приложение"),
    ...(settingsUrl && { settings: t("Настройки") }),
    ...(about && { about: t("О приложении") }),
  };
  const tabs = Object.entries(labels);
  const frame = { teamId, agentId, app };
  return (
    <Tabs
      value={chosen in labels ? chosen : "app"}
      onValueChange={setChosen}
      className="h-full min-h-0 flex-1 gap-0"
    >
      {header(
        tabs.length > 1 && (
          <TabsList className="no-scrollbar max-w-full overflow-x-auto">
            {tabs.map(([tab, label]) => (
              <TabsTrigger key={tab} value={tab}>
                {label}
              </TabsTrigger>
            ))}
          </TabsList>
        ),
      )}
      {/* What is typed there stays while another tab is looked at. */}
      <TabsContent keepMounted value="app" className={className}>
        <BuilderAppFrame {...frame} />
      </TabsContent>
      {settingsUrl && (
        <TabsContent value="settings" className={className}>
          <BuilderAppFrame {...frame} address={settingsUrl} />
        </TabsContent>
      )}
      {about && (
        <TabsContent value="about" className={mergeClassNames(className, "overflow-y-auto px-5 py-4")}>
          <div className="mx-auto max-w-180">
            <MarkdownArticle content={about} />
          </div>
        </TabsContent>
      )}
    </Tabs>
  );
}
