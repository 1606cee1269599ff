// A screen settles by group, not by id. Without a window, the next payment made by hand would approve a proposal that a
// reload, a lock or another tab left open.

const windowEnds = new Map<string, number>()

/** From now on, what the person does in this page can carry the proposal out. */
export const openSettleWindow = (id: string): void => void windowEnds.set(id, Infinity)

/** Only what is already under way still can. */
export const closeSettleWindow = (id: string): void => void windowEnds.set(id, Date.now())

/** The window of another page's proposal ended when this page started. */
export function isInSettleWindow(
  { id, proposedAt }: { id: string; proposedAt: number },
  begunAtMs: number,
): boolean {
  return proposedAt <= begunAtMs && begunAtMs <= (windowEnds.get(id) ?? Date.now() - performance.now())
}
