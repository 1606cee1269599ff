let holds = 0

/** Hides the decorative layers, whose memory a model needs more, until the returned function is called. */
export function holdLeanMemory(): () => void {
  const { dataset } = document.documentElement
  let held = true
  holds++
  dataset['leanMemory'] = '1'
  return () => {
    if (held && --holds === 0) delete dataset['leanMemory']
    held = false
  }
}
