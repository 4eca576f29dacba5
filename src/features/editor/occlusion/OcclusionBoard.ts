import { ObservableState } from "../../../core/state/ObservableState";
import {
  boundsAround,
  defaultOcclusionShape,
  type OcclusionPoint,
  type OcclusionShape,
  withBoundsOfPoints,
} from "../../../core/text/OcclusionShape";
import type { CanvasPoint, PictureFrame } from "../../../core/ui/painters/occlusionHandles";
import {
  boundedView,
  distance,
  dragHandle,
  frameOf,
  handleAt,
  isInside,
  moveView,
  type OcclusionHandle,
  type PictureView,
  pinchShape,
  type Size,
  shapeAt,
  sizeOf,
  toPicture,
  wholePicture,
} from "./maskGeometry";

export type OcclusionTool = "select" | "rect" | "ellipse" | "pin" | "brush" | "text";

export interface BoardState {
  readonly shapes: readonly OcclusionShape[];
  readonly selectedId?: string;
  readonly tool: OcclusionTool;
  /** The colour of new masks. */
  readonly fill: string;
  readonly opacity: number;
  /** The mask that is being drawn. */
  readonly draft?: OcclusionShape;
  readonly canUndo: boolean;
  /** The picture's position on the canvas. */
  readonly frame: PictureFrame;
}

/** The current gesture, with the state at its start. */
type Phase =
  | { name: "idle" }
  /** One finger is down and has not moved yet. It may become a tap. */
  | { name: "pressing"; at: CanvasPoint }
  | { name: "drawing"; points: OcclusionPoint[] }
  | { name: "reshaping"; handle: OcclusionHandle; shape: OcclusionShape; from: CanvasPoint }
  | { name: "panning"; from: CanvasPoint; view: PictureView }
  | { name: "pinching"; fingers: Pair; shape: OcclusionShape }
  | { name: "zooming"; fingers: Pair; view: PictureView }
  /** One finger of a gesture was lifted. The other one has no effect. */
  | { name: "over" };

type Pair = readonly [CanvasPoint, CanvasPoint];

interface BoardOptions {
  shapes: readonly OcclusionShape[];
  /** Whether all masks cover the picture while one of them is asked. */
  hideAll: boolean;
  /** Numbers up to this one have stored cards. A new mask must not inherit the schedule of a deleted one. */
  takenOrdinals?: number;
  newId: () => string;
  /** Called after a tap with the text tool. Answer it with `addText`. */
  onTextWanted?: (at: OcclusionPoint) => void;
}

const maxUndoSteps = 20;
/** In pixels. A finger that moves less counts as a tap. */
const slop = 6;
const draftId = "draft";
/** Sizes are fractions of the picture's width and height. Without zoom, a smaller mask was drawn by accident. */
const minMaskSize = 0.01;
const pinSize = 0.06;
/** The minimum distance between points of a stroke. More points look the same, but enlarge the note. */
const brushStep = 0.004;

/** Used until the canvas and the picture are measured. */
const unknownCanvas: Size = { width: 1, height: 1 };
const unknownPicture: Size = { width: 0, height: 0 };

/** The state of the occlusion editor: masks, tools and touch gestures. Independent of the UI. */
export class OcclusionBoard extends ObservableState<BoardState> {
  private canvas = unknownCanvas;
  private picture = unknownPicture;
  private view = wholePicture;
  private phase: Phase = { name: "idle" };
  /** The first of two tapped corners, for learners who cannot drag. */
  private corner?: OcclusionPoint;
  private readonly fingers = new Map<number, CanvasPoint>();
  private history: (readonly OcclusionShape[])[] = [];
  private lastStep?: string;

  constructor(private readonly options: BoardOptions) {
    super({
      shapes: withOwnIds(options.shapes, options.newId).map((shape) => ({
        ...withBoundsOfPoints(shape),
        hideAll: options.hideAll,
      })),
      tool: options.shapes.length > 0 ? "select" : "rect",
      fill: defaultOcclusionShape.fill,
      opacity: defaultOcclusionShape.opacity,
      canUndo: false,
      frame: frameOf(unknownCanvas, unknownPicture, wholePicture),
    });
  }

  setCanvasSize(canvas: Size) {
    this.canvas = canvas;
    this.setView(this.view);
  }

  setPictureSize(picture: Size) {
    this.picture = picture;
    this.setView(this.view);
  }

  press(finger: number, at: CanvasPoint) {
    this.fingers.set(finger, at);
    const [first, second, third] = this.fingers.values();
    if (third) return;
    if (!second) {
      this.phase = { name: "pressing", at };
      return;
    }
    // A second finger starts another gesture, so the first one was not meant to draw.
    this.stopDrawing();
    const fingers = [first!, second] as const;
    const { selected } = this;
    const isOnShape =
      selected && [...fingers, middle(fingers)].some((point) => this.touches(selected, point));
    this.phase = isOnShape
      ? { name: "pinching", fingers, shape: selected }
      : { name: "zooming", fingers, view: this.view };
    if (isOnShape) this.saveUndoStep();
  }

  drag(finger: number, to: CanvasPoint) {
    if (!this.fingers.has(finger)) return;
    this.fingers.set(finger, to);
    if (this.phase.name === "pressing" && distance(this.phase.at, to) > slop) this.beginDrag(this.phase.at);
    const { phase } = this;
    const [first, second] = this.fingers.values();
    switch (phase.name) {
      case "drawing":
        this.draw(phase.points, toPicture(this.state.frame, to));
        break;
      case "reshaping":
        this.replace(dragHandle(phase.shape, this.state.frame, { ...phase, to }));
        break;
      case "panning":
        this.setView({
          ...phase.view,
          x: phase.view.x + to.x - phase.from.x,
          y: phase.view.y + to.y - phase.from.y,
        });
        break;
      case "pinching":
        this.replace(pinchShape(phase.shape, measurePinch(phase.fingers, [first!, second!])));
        break;
      case "zooming": {
        const now = [first!, second!] as const;
        const { scale } = measurePinch(phase.fingers, now);
        this.setView(
          moveView(this.canvas, phase.view, { from: middle(phase.fingers), to: middle(now), scale }),
        );
        break;
      }
    }
  }

  lift(finger: number) {
    if (!this.fingers.delete(finger)) return;
    const { phase } = this;
    if (phase.name === "pressing") this.tap(phase.at);
    if (phase.name === "drawing") this.finishDrawing();
    this.phase = { name: this.fingers.size > 0 ? "over" : "idle" };
  }

  /** The browser has cancelled the touch. */
  cancel(finger: number) {
    this.stopDrawing();
    this.fingers.delete(finger);
    this.phase = { name: this.fingers.size > 0 ? "over" : "idle" };
  }

  chooseTool(tool: OcclusionTool) {
    this.stopDrawing();
    this.change({ tool, selectedId: tool === "select" ? this.state.selectedId : undefined });
  }

  chooseFill(fill: string) {
    this.change({ fill });
    this.changeSelected({ fill });
  }

  chooseOpacity(opacity: number) {
    this.change({ opacity });
    this.changeSelected({ opacity }, `opacity ${this.state.selectedId}`);
  }

  addText(at: OcclusionPoint, text: string) {
    const label = text.trim();
    if (!label) return;
    const width = Math.min(Math.max(0.1 + 0.04 * [...label].length, 0.15), 0.5);
    // The text starts at the finger, but stays within the picture.
    const left = Math.min(at.x, 1 - width);
    const top = Math.min(at.y, 0.92);
    this.add("text", { bounds: { left, top, right: left + width, bottom: top + 0.08 }, text: label });
  }

  changeText(text: string) {
    if (text.trim()) this.changeSelected({ text: text.trim() });
  }

  removeSelected() {
    const { shapes, selectedId } = this.state;
    if (!this.selected) return;
    this.saveUndoStep();
    this.change({ shapes: shapes.filter(({ id }) => id !== selectedId), selectedId: undefined });
  }

  select(selectedId: string) {
    this.change({ selectedId, tool: "select" });
  }

  /** Selects the next or previous mask, and wraps around. */
  selectNeighbour(step: 1 | -1) {
    const { shapes, selectedId } = this.state;
    if (shapes.length === 0) return;
    const index = shapes.findIndex(({ id }) => id === selectedId);
    const next = index < 0 ? (step > 0 ? 0 : -1) : (index + step) % shapes.length;
    this.change({ selectedId: shapes.at(next)!.id, tool: "select" });
  }

  undo() {
    const shapes = this.history.pop();
    this.lastStep = undefined;
    if (shapes) this.change({ shapes, selectedId: undefined });
  }

  get selected(): OcclusionShape | undefined {
    return this.state.shapes.find(({ id }) => id === this.state.selectedId);
  }

  private touches(shape: OcclusionShape, point: CanvasPoint): boolean {
    return isInside(shape, this.state.frame, point);
  }

  private beginDrag(from: CanvasPoint) {
    const { tool, frame, shapes } = this.state;
    const { selected } = this;
    const handle = selected && handleAt(selected, frame, from);
    const touchedShape = tool === "select" ? shapeAt(shapes, frame, from) : undefined;
    if (handle) this.phase = { name: "reshaping", handle, shape: selected, from };
    else if (touchedShape) this.phase = { name: "reshaping", handle: "body", shape: touchedShape, from };
    else if (tool === "rect" || tool === "ellipse" || tool === "brush")
      this.phase = this.beginDrawing(toPicture(frame, from));
    else this.phase = { name: "panning", from, view: this.view };
    if (this.phase.name !== "reshaping") return;
    this.saveUndoStep();
    this.change({ selectedId: this.phase.shape.id });
  }

  private beginDrawing(from: OcclusionPoint): Phase {
    this.stopDrawing();
    return { name: "drawing", points: [from] };
  }

  private tap(at: CanvasPoint) {
    const { shapes, frame, tool } = this.state;
    const touchedShape = shapeAt(shapes, frame, at);
    const place = toPicture(frame, at);
    if (this.corner) this.closeAt(place);
    else if (touchedShape) this.select(touchedShape.id);
    else if (tool === "select") this.change({ selectedId: undefined });
    else if (tool === "text") this.options.onTextWanted?.(place);
    else if (tool === "pin") {
      const half = pinSize / 2;
      const bounds = {
        left: place.x - half,
        top: place.y - half,
        right: place.x + half,
        bottom: place.y + half,
      };
      this.add("pin", { bounds });
    } else if (tool === "rect" || tool === "ellipse") {
      this.corner = place;
      const bounds = boundsAround([place], pinSize / 6);
      this.change({ draft: { ...this.newShape(tool, { bounds }), id: draftId } });
    }
  }

  private closeAt(place: OcclusionPoint) {
    const draft = { ...this.state.draft!, bounds: boundsAround([this.corner!, place]) };
    this.change({ draft });
    this.finishDrawing();
  }

  private draw(points: OcclusionPoint[], to: OcclusionPoint) {
    const kind = this.state.tool === "ellipse" || this.state.tool === "brush" ? this.state.tool : "rect";
    if (kind === "brush") {
      if (distance(points.at(-1)!, to) >= brushStep) points.push(to);
      // Adds half the width of the brush. Otherwise, a horizontal stroke would have no height.
      const bounds = boundsAround(points, defaultOcclusionShape.strokeWidth / 2);
      this.change({ draft: { ...this.newShape(kind, { bounds, points: [...points] }), id: draftId } });
    } else {
      const bounds = boundsAround([points[0]!, to]);
      this.change({ draft: { ...this.newShape(kind, { bounds }), id: draftId } });
    }
  }

  private finishDrawing() {
    const { draft } = this.state;
    this.stopDrawing();
    if (!draft) return;
    const { width, height } = sizeOf(draft);
    // Zoomed in, learners cover single words on the photo of a whole page.
    const minSize = minMaskSize / this.view.zoom;
    const isVisible = width >= minSize && height >= minSize;
    if (isVisible) this.add(draft.kind, draft);
  }

  private stopDrawing() {
    this.corner = undefined;
    if (this.state.draft) this.change({ draft: undefined });
  }

  private newShape(
    kind: OcclusionShape["kind"],
    { bounds, points, text }: Pick<OcclusionShape, "bounds" | "points" | "text">,
  ): OcclusionShape {
    const { shapes, fill, opacity } = this.state;
    return {
      ...defaultOcclusionShape,
      ordinal: Math.max(this.options.takenOrdinals ?? 0, ...shapes.map(({ ordinal }) => ordinal)) + 1,
      kind,
      bounds,
      ...(points && { points }),
      ...(text && { text }),
      fill,
      opacity,
      hideAll: this.options.hideAll,
    };
  }

  private add(kind: OcclusionShape["kind"], form: Pick<OcclusionShape, "bounds" | "points" | "text">) {
    const shape = { ...this.newShape(kind, form), id: this.options.newId() };
    this.saveUndoStep();
    this.change({ shapes: [...this.state.shapes, shape] });
  }

  private changeSelected(part: Partial<OcclusionShape>, step?: string) {
    const { selected } = this;
    if (!selected) return;
    this.saveUndoStep(step);
    this.replace({ ...selected, ...part });
  }

  private replace(shape: OcclusionShape) {
    this.change({ shapes: this.state.shapes.map((each) => (each.id === shape.id ? shape : each)) });
  }

  /** Call it before a change, which `undo` then reverts. Repeated calls with the same `step` count as one. */
  private saveUndoStep(step?: string) {
    if (step && step === this.lastStep) return;
    this.lastStep = step;
    this.history = [...this.history, this.state.shapes].slice(-maxUndoSteps);
  }

  private setView(view: PictureView) {
    this.view = boundedView(this.canvas, this.picture, view);
    this.change({ frame: frameOf(this.canvas, this.picture, this.view) });
  }

  protected override change(part: Partial<BoardState>) {
    super.change({ ...part, canUndo: this.history.length > 0 });
  }
}

/** Masks of other apps may lack an id, or share one. */
function withOwnIds(shapes: readonly OcclusionShape[], newId: () => string): OcclusionShape[] {
  const taken = new Set([""]);
  return shapes.map((shape) => {
    const id = taken.has(shape.id) ? newId() : shape.id;
    taken.add(id);
    return { ...shape, id };
  });
}

const middle = ([a, b]: Pair): CanvasPoint => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });

function measurePinch(before: Pair, now: Pair): { scale: number; turn: number } {
  const angle = ([a, b]: Pair) => Math.atan2(b.y - a.y, b.x - a.x);
  return {
    scale: distance(...now) / Math.max(1, distance(...before)),
    turn: angle(now) - angle(before),
  };
}
