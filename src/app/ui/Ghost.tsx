/** A text that isn't known yet, in dots as long as the text will be (in rem). */
export function Ghost({ width }: { width: number }) {
  return <span className="z-ghost" style={{ width: `${width}rem` }} aria-hidden="true" />
}
