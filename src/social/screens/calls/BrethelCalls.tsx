/*
 * Shows a group's calls in its tab; only its members can make one.
 */
import type { BrethelViewProps } from '#social/screens/slots.ts'

import { CallsPanel } from './CallsPanel.tsx'

export const BrethelCalls = ({ brethel: { id, info }, isMember }: BrethelViewProps) => (
  <CallsPanel brethel={{ id, name: info.name, open: info.open }} canCall={isMember} />
)
