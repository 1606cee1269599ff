import { type ButtonLook, PressButton, type PressProps } from './PressButton.tsx'

/**
 * The full-width button at the foot of a screen, named after what happens. One `primary` a screen;
 * `ghost` is any other way on, `plain` the quiet way back, `bad` what can't be undone.
 */
export function BigButton({ variant = 'primary', ...press }: PressProps & { variant?: ButtonLook }) {
  return <PressButton {...press} look={variant} />
}
