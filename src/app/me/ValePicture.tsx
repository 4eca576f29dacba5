/** The landscape at the top of the Me tab. The theme sets its colours, and whether it is day or night. */
export function ValePicture({ className }: { className?: string }) {
  // The sky and both hills run from x -1600 to 2000, far beyond the 390 units of the view box.
  // xMidYMax fits the whole box, centred and set on the bottom edge, so an element wider than 390
  // by 232 shows more hill and sky at the sides, and a taller one leaves its spare room at the
  // top. Clouds and stars are both drawn, and the theme hides either of them by its opacity
  // variable. Paint order matters: the near hill covers the foot of the far one, and the plants
  // come last to stand on top. The gradient is found by its id, which the fill must repeat.
  return (
    <svg viewBox="0 0 390 232" preserveAspectRatio="xMidYMax" aria-hidden className={className}>
      <defs>
        <linearGradient id="vale-sky" x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" stopColor="var(--vale-sky)" />
          <stop offset="1" stopColor="var(--page)" />
        </linearGradient>
      </defs>
      <rect x="-1600" width="3600" height="232" fill="url(#vale-sky)" />
      <circle cx="86" cy="62" r="40" fill="var(--vale-light)" opacity=".28" />
      <circle cx="86" cy="62" r="25" fill="var(--vale-light)" />
      <g fill="#fff" opacity="var(--vale-clouds)">
        <path d="M196 58a13 13 0 0 1 25-5 10 10 0 0 1 18 5 8 8 0 0 1-1 16h-41a8 8 0 0 1-1-16Z" />
        <path d="M292 100a9 9 0 0 1 17-3 7 7 0 0 1 13 3 6 6 0 0 1-1 12h-29a6 6 0 0 1 0-12Z" />
      </g>
      <g fill="#fff" opacity="var(--vale-stars)">
        <circle cx="160" cy="34" r="1.6" />
        <circle cx="222" cy="62" r="1.2" />
        <circle cx="270" cy="28" r="1.8" />
        <circle cx="318" cy="84" r="1.3" />
        <circle cx="34" cy="112" r="1.2" />
        <circle cx="190" cy="96" r="1" />
      </g>
      {/* Wider than the view box, since tablets show more at both sides. */}
      <path
        d="M-1600 130H-410c90 0 160 50 260 50 60 0 92 12 150-28 58-40 112-34 168-8s120 8 222-30c51-19 110-30 170-10s130 26 230 26h1210v102H-1600Z"
        fill="var(--vale-far)"
      />
      <path
        d="M-1600 170H-410c100 0 160 40 250 40 60 0 90 14 160-20 70-34 132-22 196-4s130 2 194-26c64-28 120-30 180-8s130 14 220 14h1210v66H-1600Z"
        fill="var(--vale-near)"
      />
      <g stroke="var(--vale-stem)" strokeWidth="3" strokeLinecap="round" fill="none">
        <path d="M300 176v-20M330 168v-26M356 160v-17" />
      </g>
      <g fill="var(--vale-leaf)">
        <path d="M300 163c-11 1-16-5-16-14 11 0 16 6 16 14ZM300 158c0-10 6-15 16-15 0 10-6 15-16 15Z" />
        <path d="M330 150c-13 1-20-7-20-18 13 0 20 7 20 18ZM330 144c0-12 7-19 20-19 0 12-7 19-20 19Z" />
        <path d="M356 149c-9 0-13-5-13-12 9 0 13 5 13 12ZM356 146c0-8 5-12 13-12 0 8-5 12-13 12Z" />
      </g>
    </svg>
  );
}
