import { type ButtonLook, PressButton, type PressProps } from './PressButton.tsx'

/** The small button, as wide as its words: for panes, rows and bars. The foot of a screen has `BigButton`. */
export function Button({
  intent = 'primary',
  className = '',
  ...press
}: PressProps & { intent?: ButtonLook }) {
  return <PressButton {...press} look={intent} className={`z-btn--small ${className}`} />
}
