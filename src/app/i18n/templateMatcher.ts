const SLOT = /\{(\w+)\}/g

/** Matches the texts that a template with {slots} can make; each slot is a named group, `patternOf` its name. */
export function templateMatcher(template: string, patternOf: (slot: string) => string = () => '.+?'): RegExp {
  const source = template
    .replace(/[.*+?^$()|[\]\\]/g, '\\$&')
    .replace(SLOT, (_, name: string) => `(?<${name}>${patternOf(name)})`)
  return new RegExp(`^${source}$`, 's')
}
