import type { MaskBox } from "./occlusionHandles";

/** The label in the middle of a text mask. */
export function MaskText({ box, text }: { box: MaskBox; text: string }) {
  return (
    <foreignObject x={box.left} y={box.top} width={Math.max(0, box.width)} height={Math.max(0, box.height)}>
      <div className="flex size-full items-center justify-center overflow-hidden px-1 text-center font-bold text-[13px] text-white leading-tight">
        {text}
      </div>
    </foreignObject>
  );
}
