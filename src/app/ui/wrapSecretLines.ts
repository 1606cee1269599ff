export type SecretWrap = 'none' | 'words' | 'anywhere'

type Ruler = Pick<CanvasRenderingContext2D, 'measureText'>

/** The lines that `text` takes at `width` CSS pixels. A word that is wider than that stays whole. */
export function wrapSecretLines(ruler: Ruler, text: string, width: number, wrap: SecretWrap): string[] {
  if (wrap === 'none') return [text]
  const pieces = wrap === 'words' ? text.split(/\s+/).filter(Boolean) : [...text]
  const joint = wrap === 'words' ? ' ' : ''
  const lines: string[] = []
  let line = ''
  for (const piece of pieces) {
    const longer = line ? line + joint + piece : piece
    if (!line || ruler.measureText(longer).width <= width) {
      line = longer
    } else {
      lines.push(line)
      line = piece === ' ' ? '' : piece
    }
  }
  if (line || lines.length === 0) lines.push(line)
  return lines
}
