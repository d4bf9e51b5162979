import {
  Background,
  BaseEdge,
  type Edge,
  type EdgeProps,
  getStraightPath,
  Handle,
  type Node,
  type NodeProps,
  Panel,
  Position,
  ReactFlow,
  useReactFlow,
} from "@xyflow/react";
import "@xyflow/react/dist/base.css";
import { Lock, Maximize, Minus, Plus } from "lucide-react";
import { createContext, use } from "react";
import { canOpenRelation } from "@/features/relations/relationEntry";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { type GraphPlace, NODE, placeAround } from "./relationGraph";

interface Shown {
  places: readonly GraphPlace[];
  hovered: string | null;
}

/** The canvas keeps its nodes, which may be dragged; what they show comes past it. */
const ShownContext = createContext<Shown>({ places: [], hovered: null });

const TYPES = { nodeTypes: { place: PlaceNode }, edgeTypes: { relation: RelationLine } };
const FIT = { padding: "12%", maxZoom: 1 } as const;

interface RelationsCanvasProps extends Shown {
  onHover: (id: string | null) => void;
  onPress: (place: GraphPlace) => void;
}

export function RelationsCanvas({ places, hovered, onHover, onPress }: RelationsCanvasProps) {
  const corners = placeAround(places.length);
  const nodes = places.map(
    ({ id }, index): Node => ({
      id,
      type: "place",
      data: {},
      position: corners[index] ?? { x: 0, y: 0 },
    }),
  );
  const [middle = "", ...others] = places.map(({ id }) => id);
  const edges = others.map(
    (id): Edge => ({ id: `e-${middle}-${id}`, type: "relation", source: middle, target: id }),
  );
  return (
    <ShownContext value={{ places, hovered }}>
      <ReactFlow
        {...TYPES}
        defaultNodes={nodes}
        defaultEdges={edges}
        fitView
        fitViewOptions={FIT}
        nodesConnectable={false}
        nodesFocusable={false}
        edgesFocusable={false}
        disableKeyboardA11y
        deleteKeyCode={null}
        proOptions={{ hideAttribution: true }}
        onNodeMouseEnter={(_, { id }) => onHover(id)}
        onNodeMouseLeave={() => onHover(null)}
        onNodeClick={(_, { id }) => {
          const place = places.find((place) => place.id === id);
          if (place) onPress(place);
        }}
        // The library's own styles follow the theme of the system, not ours.
        style={{ colorScheme: "inherit" }}
      >
        <Background gap={20} size={1} color="var(--faint-foreground)" bgColor="var(--background)" />
        <ZoomButtons />
      </ReactFlow>
    </ShownContext>
  );
}

/** In the middle of the card, which covers the ends of the lines. */
const MIDDLE = {
  top: "50%",
  left: "50%",
  bottom: "auto",
  width: 1,
  height: 1,
  minWidth: 1,
  minHeight: 1,
  transform: "none",
  opacity: 0,
  border: 0,
};

function PlaceNode({ id }: NodeProps) {
  const { places, hovered } = use(ShownContext);
  const place = places.find((place) => place.id === id);
  if (!place) return null;
  const { prefix, label, relation } = place;
  const isClosed = relation?.accessible === false;
  return (
    <div
      title={label}
      style={{ width: NODE.width, height: NODE.height }}
      className={mergeClassNames(
        "flex flex-col justify-center rounded-xl border border-input bg-card px-3 text-foreground shadow-card",
        relation && canOpenRelation(relation) && "cursor-pointer",
        isClosed && "border-dashed bg-background text-muted-foreground shadow-none",
        !relation && "border-primary ring-4 ring-primary/15",
        hovered === id && !isClosed && "border-primary",
      )}
    >
      {prefix && <span className="truncate text-muted-foreground text-tiny">{prefix}</span>}
      <span className="flex items-center gap-1.5 font-medium text-ui">
        {isClosed && <Lock aria-hidden className="size-3.5 shrink-0" />}
        <span className="truncate">{label}</span>
      </span>
      <Handle type={relation ? "target" : "source"} position={Position.Top} style={MIDDLE} />
    </div>
  );
}

function RelationLine({ id, target, sourceX, sourceY, targetX, targetY }: EdgeProps) {
  const { places, hovered } = use(ShownContext);
  const isClosed = places.find((place) => place.id === target)?.relation?.accessible === false;
  const [path] = getStraightPath({ sourceX, sourceY, targetX, targetY });
  return (
    <BaseEdge
      id={id}
      path={path}
      style={{
        stroke: "var(--primary)",
        strokeWidth: 2,
        strokeLinecap: "round",
        strokeDasharray: isClosed ? "2 6" : undefined,
        opacity: hovered === target ? 1 : 0.45,
      }}
    />
  );
}

function ZoomButtons() {
  const { t } = useI18n();
  const { zoomIn, zoomOut, fitView } = useReactFlow();
  const buttons = [
    { label: t("Уменьшить"), Icon: Minus, press: () => zoomOut() },
    { label: t("Увеличить"), Icon: Plus, press: () => zoomIn() },
    { label: t("Показать всё"), Icon: Maximize, press: () => fitView(FIT) },
  ];
  return (
    <Panel
      position="bottom-right"
      className="flex rounded-full border bg-popover p-0.5 text-muted-foreground shadow-popover"
    >
      {buttons.map(({ label, Icon, press }) => (
        <TooltipIconButton
          key={label}
          tooltip={label}
          className="rounded-full max-md:size-touch"
          onClick={() => void press()}
        >
          <Icon aria-hidden />
        </TooltipIconButton>
      ))}
    </Panel>
  );
}
