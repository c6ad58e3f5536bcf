export interface NetworkMapInput {
  number: number;
  label?: string;
}

export interface NetworkMapNode {
  id: string | number;
  /** Without a place the node is laid out. */
  x?: number;
  y?: number;
  kind?: 'controller' | 'router' | 'device' | 'module' | 'bus' | 'terminal';
  state?: 'online' | 'offline' | 'asleep' | 'unknown';
  label?: string;
  detail?: string;
  /** A further line of the tooltip. */
  title?: string;
  /** A short text within the node. */
  glyph?: string;
  /** The ports of a terminal. */
  inputs?: NetworkMapInput[];
}

export interface NetworkMapEdge {
  source: string | number;
  target: string | number;
  sourceInput?: number;
  targetInput?: number;
  kind?: 'neighbor' | 'route' | 'bus' | 'wired';
  quality?: 'good' | 'medium' | 'low' | 'unknown';
  label?: string;
}

/** "connect" and "disconnect" are modes: the next two clicks name a link. */
export interface NetworkMapAction {
  id: string;
  label?: string;
  glyph?: string;
  payload?: unknown;
}

export interface NetworkMapLegendItem {
  kind: 'neighbor' | 'route' | 'bus' | 'wired' | 'good' | 'medium' | 'low' | 'unknown';
  label: string;
}

export interface NetworkMapModel {
  nodes?: NetworkMapNode[];
  edges?: NetworkMapEdge[];
  width?: number;
  height?: number;
  selectedId?: string | number;
  emptyLabel?: string;
  ariaLabel?: string;
  title?: string;
  actions?: NetworkMapAction[];
  zoomInLabel?: string;
  zoomOutLabel?: string;
  fitLabel?: string;
  fullscreenLabel?: string;
  exitFullscreenLabel?: string;
  legend?: NetworkMapLegendItem[];
}

/** The part of the drawing that is in sight, for as long as the nodes and their given places stay. */
export interface NetworkMapView {
  key: string;
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface NetworkMapDrag {
  pointerId: number | 'mouse';
  x: number;
  y: number;
  view: NetworkMapView;
}

export interface NetworkMapEndpoint {
  id: string;
  input?: number;
}

export interface DeviceDialogModel {
  title?: string;
  closeLabel?: string;
}
