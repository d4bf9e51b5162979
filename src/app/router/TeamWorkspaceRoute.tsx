import { TeamWorkspaceProvider } from "@/features/workspace-panes/TeamWorkspaceProvider";
import { TeamWorkspaceLayout } from "@/widgets/workspace-layout/TeamWorkspaceLayout";

export default function TeamWorkspaceRoute() {
  return (
    <TeamWorkspaceProvider>
      <TeamWorkspaceLayout />
    </TeamWorkspaceProvider>
  );
}
