/** Several sentences inside one box, a paragraph each. */
export function Sentences({ texts }: { texts: readonly string[] }) {
  return (
    <div className="z-site__sentences">
      {texts.map((text, at) => (
        <p key={at}>{text}</p>
      ))}
    </div>
  )
}
