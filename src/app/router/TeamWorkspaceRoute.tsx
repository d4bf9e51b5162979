import { TeamWorkspaceLayout } from "@/widgets/workspace-layout/TeamWorkspaceLayout";

export default TeamWorkspaceLayout;
