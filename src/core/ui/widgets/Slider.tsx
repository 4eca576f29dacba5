import { Slider as BaseSlider } from "@base-ui/react/slider";

interface SliderProps {
  label: string;
  value: number;
  min: number;
  max: number;
  step?: number;
  onChange: (value: number) => void;
}

export function Slider({ label, value, min, max, step = 1, onChange }: SliderProps) {
  return (
    <BaseSlider.Root
      value={value}
      min={min}
      max={max}
      step={step}
      onValueChange={(next) => onChange(next as number)}
    >
      <BaseSlider.Control className="flex h-11 w-full touch-none items-center px-3">
        <BaseSlider.Track className="h-1.5 w-full rounded-full bg-raised">
          <BaseSlider.Indicator className="rounded-full bg-brand" />
          <BaseSlider.Thumb
            aria-label={label}
            className="size-6 rounded-full border-4 border-brand bg-white shadow-md transition-transform has-focus-visible:outline-2 has-focus-visible:outline-brand has-focus-visible:outline-offset-2 data-dragging:scale-115"
          />
        </BaseSlider.Track>
      </BaseSlider.Control>
    </BaseSlider.Root>
  );
}
