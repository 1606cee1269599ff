import encodeQR from 'qr'
import { useMemo } from 'react'

/** Dark on light, as cameras want it: put it on paper, as `AddressTicket` does, or give it `paper`. */
export function QrCode({
  text,
  label,
  paper = false,
  dense = false,
}: {
  text: string
  label: string
  paper?: boolean
  /** For a long text on paper: the least error correction and the whole width, so that its modules stay readable. */
  dense?: boolean
}) {
  const { size, path } = useMemo(() => draw(text, dense), [text, dense])
  return (
    <svg
      className={paper ? `z-qr ${dense ? 'z-qr--dense' : ''}` : undefined}
      viewBox={`0 0 ${size} ${size}`}
      role="img"
      aria-label={label}
      shapeRendering="crispEdges"
    >
      <path fill="#0b0713" d={path} />
    </svg>
  )
}

function draw(text: string, dense: boolean): { size: number; path: string } {
  // The encoder always draws a margin; the paper around the code is ours.
  const rows = encodeQR(text, 'raw', { ecc: dense ? 'low' : 'medium', border: 1 })
    .slice(1, -1)
    .map((row) => row.slice(1, -1))
  let path = ''
  rows.forEach((row, y) => {
    for (let x = 0; x < row.length; x++) {
      if (!row[x]) continue
      const from = x
      while (row[x + 1]) x++
      path += `M${from} ${y}h${x - from + 1}v1H${from}z`
    }
  })
  return { size: rows.length, path }
}
