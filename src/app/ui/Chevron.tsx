/**
 * Draws a small downward arrow in the surrounding text's colour, hidden from screen readers;
 * `open` only adds a class, the path stays the same.
 */
export function Chevron({ open, className = '' }: { open: boolean; className?: string }) {
  return (
    <svg
      className={`z-chevron ${open ? 'is-open' : ''} ${className}`}
      width="14"
      height="14"
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth="2.4"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      <path d="m6 9 6 6 6-6" />
    </svg>
  )
}
