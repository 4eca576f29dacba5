/** A title and a value side by side, in a `dl`. */
export function InfoRow({ title, value }: { title: string; value: string }) {
  return (
    <div className="flex gap-3">
      <dt className="w-20 shrink-0 font-bold text-ink">{title}</dt>
      <dd className="min-w-0">{value}</dd>
    </div>
  );
}
