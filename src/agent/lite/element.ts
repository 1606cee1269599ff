/** For the two pages without React. Texts become text nodes, so a model's words are never markup. */
export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]>,
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const made = Object.assign(document.createElement(tag), properties)
  made.append(...children)
  return made
}

export function button(
  label: string,
  onPress: () => unknown,
  className = 'z-btn z-btn--ghost',
): HTMLButtonElement {
  return element('button', { type: 'button', className, onclick: onPress }, label)
}

export const card = (...children: (Node | string)[]): HTMLElement =>
  element('section', { className: 'z-pane z-stack' }, ...children)

export const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error))
