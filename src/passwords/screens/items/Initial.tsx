export function Initial({ title }: { title: string }) {
  const [first = '?'] = title
  return (
    <span className="z-mark z-mark--icon" aria-hidden="true">
      {first.toUpperCase()}
    </span>
  )
}
