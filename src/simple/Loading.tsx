import { GhostRows } from '#app/ui/GhostRows.tsx'

export const Loading = () => <GhostRows count={4} />
