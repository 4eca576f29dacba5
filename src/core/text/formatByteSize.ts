/** "512 B", "1.5 KB", "3.2 MB" */
export function formatByteSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  const [size, unit] = bytes >= 1_048_576 ? [bytes / 1_048_576, "MB"] : [bytes / 1024, "KB"];
  return `${size.toFixed(1)} ${unit}`;
}
