import './orders.css'

interface MarketChip {
  id: string
  name: string
  /** Under the name: its price. */
  note: string
}

/** A screen can open on a market at the far end. Only the strip moves, never the page. */
function bringIntoStrip(chip: HTMLElement | null): void {
  const strip = chip?.closest('.z-markets')
  if (!chip || !strip) return
  const [own, around] = [chip.getBoundingClientRect(), strip.getBoundingClientRect()]
  if (own.left < around.left || own.right > around.right)
    strip.scrollLeft += own.left - around.left - (around.width - own.width) / 2
}

/** A handful of markets in named groups. The strip scrolls on a phone and wraps under a mouse. */
export function MarketChips({
  groups,
  chosen,
  onChoose,
}: {
  groups: readonly { label: string; markets: readonly MarketChip[] }[]
  chosen: string | undefined
  onChoose: (id: string) => void
}) {
  return (
    <div className="z-chips z-chips--scroll z-markets">
      {groups.map(({ label, markets }) => (
        <div key={label} role="group" aria-label={label}>
          {groups.length > 1 && <span className="z-note">{label}</span>}
          {markets.map(({ id, name, note }) => (
            <button
              key={id}
              ref={id === chosen ? bringIntoStrip : undefined}
              className="z-chip"
              type="button"
              aria-pressed={id === chosen}
              onClick={() => onChoose(id)}
            >
              {name} <small>{note}</small>
            </button>
          ))}
        </div>
      ))}
    </div>
  )
}
