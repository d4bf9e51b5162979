import { useState } from "react";
import { Input } from "@/shared/ui/Input";
import { Switch } from "@/shared/ui/Switch";
import { SegmentedChoice } from "@/shared/ui/settings/SegmentedChoice";
import { SettingsCard, SettingsSection } from "@/shared/ui/settings/SettingsCard";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import {
  SettingsList,
  SettingsListAddButton,
  SettingsListDragHandle,
  SettingsListRemoveButton,
  SettingsListRow,
} from "@/shared/ui/settings/SettingsList";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";
import { Sample } from "../Sample";

const SIZES = [
  { value: "small", text: "Мелкий" },
  { value: "large", text: "Крупный" },
];

export default function Settings() {
  const [size, setSize] = useState("small");
  const [statuses, setStatuses] = useState(["Новая", "В работе"]);
  const [isOn, setIsOn] = useState(true);
  return (
    <>
      <Sample title="Группа">
        <SettingsGroup title="Пекарня" note="Меняется для всех" className="w-full max-w-xl">
          <SettingsRow label="Печь" sub="Включается в пять утра" control={<Switch aria-label="Печь" />} />
          <SettingsRow label="Буханок" value={0} onClick={() => {}} />
          <SettingsRow
            label="Ценник"
            align="start"
            control={<SegmentedChoice label="Ценник" options={SIZES} value={size} onChange={setSize} />}
          />
        </SettingsGroup>
      </Sample>
      <Sample title="Карточка со списком">
        <div className="w-full max-w-xl">
          <SettingsCard>
            <SettingsSection
              id="statuses"
              title="Статусы"
              subtitle="Колонки доски"
              aside={<Switch aria-label="Статусы" checked={isOn} onCheckedChange={setIsOn} />}
            >
              <SettingsList className="mb-2">
                {statuses.map((status) => (
                  <SettingsListRow key={status}>
                    <SettingsListDragHandle />
                    <Input aria-label="Название" defaultValue={status} />
                    <SettingsListRemoveButton
                      label={`Удалить: ${status}`}
                      disabled={statuses.length === 1}
                      onClick={() => setStatuses(statuses.filter((other) => other !== status))}
                    />
                  </SettingsListRow>
                ))}
              </SettingsList>
              <SettingsListAddButton
                onClick={() => setStatuses([...statuses, `Статус ${statuses.length + 1}`])}
              >
                Добавить статус
              </SettingsListAddButton>
            </SettingsSection>
          </SettingsCard>
        </div>
      </Sample>
    </>
  );
}
