import type { WindowSurface } from "@/features/detached-windows/openers";
import { windowActions } from "@/features/detached-windows/windowActions";
import { WindowButton } from "./WindowButton";

interface SurfaceWindowButtonsProps {
  surface: WindowSurface;
  onMoved?: () => void;
}

export default function SurfaceWindowButtons({ surface, onMoved }: SurfaceWindowButtonsProps) {
  return windowActions(surface, onMoved).map((action) => <WindowButton key={action.label} {...action} />);
}
