import encodeQR from 'qr'
import { useMemo } from 'react'

/** Dark on light, as cameras want it: put it on paper, as `AddressTicket` does, or give it `paper`. */
export function QrCode({ text, label, paper = false }: { text: string; label: string; paper?: boolean }) {
  const { size, path } = useMemo(() => draw(text), [text])
  return (
    <svg
      className={paper ? 'z-qr' : undefined}
      viewBox={`0 0 ${size} ${size}`}
      role="img"
      aria-label={label}
      shapeRendering="crispEdges"
    >
      <path fill="#0b0713" d={path} />
    </svg>
  )
}

function draw(text: string): { size: number; path: string } {
  // The encoder always draws a margin; the paper around the code is ours.
  const rows = encodeQR(text, 'raw', { ecc: 'medium', border: 1 })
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
