import type { CSSProperties } from "react";
import "./ReadingSprout.css";

const grow = (delay: string, root: string) => ({ "--delay": delay, "--root": root }) as CSSProperties;

/** The app's mascot: a study card with a sprout on its head, reading. */
export function ReadingSprout({ className }: { className?: string }) {
  return (
    <svg viewBox="0 0 240 240" aria-hidden className={className}>
      <defs>
        <linearGradient id="sprout-young" x1="0" y1="0" x2="1" y2="1">
          <stop offset="0" stopColor="#8be8b4" />
          <stop offset="1" stopColor="#27b777" />
        </linearGradient>
        <linearGradient id="sprout-grown" x1="1" y1="0" x2="0" y2="1">
          <stop offset="0" stopColor="#22c182" />
          <stop offset="1" stopColor="#067a56" />
        </linearGradient>
        <linearGradient id="sprout-book" x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" stopColor="#7c7ff5" />
          <stop offset="1" stopColor="#5457e0" />
        </linearGradient>
      </defs>
      <ellipse className="sprout-shadow" cx="122" cy="229" rx="62" ry="7" fill="#0b5a41" fillOpacity=".16" />
      <g className="sprout-float">
        <rect x="70" y="76" width="106" height="138" rx="24" fill="#a9e3c7" transform="rotate(9 123 200)" />
        <g strokeLinecap="round" strokeLinejoin="round">
          <path
            className="sprout-grow"
            style={grow("250ms", "30% 100%")}
            d="M119 74c0-14 1-24 5-36"
            fill="none"
            stroke="#067a56"
            strokeWidth="7"
          />
          <path
            className="sprout-grow"
            style={grow("500ms", "100% 100%")}
            d="M120 58C92 60 76 44 76 18c28 0 44 14 44 40Z"
            fill="url(#sprout-young)"
          />
          <path
            className="sprout-grow"
            style={grow("650ms", "0% 100%")}
            d="M123 44c-2-30 15-44 44-46 2 30-14 46-44 46Z"
            fill="url(#sprout-grown)"
          />
        </g>
        <rect x="64" y="70" width="112" height="142" rx="26" fill="#fff" />
        <rect x="64" y="70" width="112" height="142" rx="26" fill="none" stroke="#cfeadd" strokeWidth="2.5" />
        <ellipse cx="87" cy="139" rx="9" ry="5.5" fill="#ffc4ae" opacity=".75" />
        <ellipse cx="153" cy="139" rx="9" ry="5.5" fill="#ffc4ae" opacity=".75" />
        <g className="sprout-blink" fill="#17352a">
          <ellipse cx="98" cy="121" rx="6.5" ry="8" />
          <ellipse cx="142" cy="121" rx="6.5" ry="8" />
          <circle cx="100.5" cy="118" r="2.2" fill="#fff" />
          <circle cx="144.5" cy="118" r="2.2" fill="#fff" />
        </g>
        <path d="M111 136q9 9 18 0" fill="none" stroke="#17352a" strokeWidth="4" strokeLinecap="round" />
        <path d="M120 170c-16-12-42-13-64-6v44c22-7 48-6 64 7Z" fill="url(#sprout-book)" />
        <path d="M120 170c16-12 42-13 64-6v44c-22-7-48-6-64 7Z" fill="#6366f1" />
        <path d="M120 170v45" stroke="#4144c0" strokeWidth="2.5" strokeLinecap="round" />
        <path
          d="M140 185c9-4 19-5 29-4M140 196c6-3 12-4 19-4"
          stroke="#c9cbff"
          strokeWidth="4"
          strokeLinecap="round"
          fill="none"
        />
        <circle cx="57" cy="187" r="9.5" fill="#fff" stroke="#cfeadd" strokeWidth="2.5" />
        <circle cx="183" cy="187" r="9.5" fill="#fff" stroke="#cfeadd" strokeWidth="2.5" />
      </g>
    </svg>
  );
}
