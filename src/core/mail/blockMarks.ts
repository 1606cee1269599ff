/** An entry of a bucket's block list that has been read, as it stood there. */
export interface BlockMark {
  readonly at: number
  readonly block: string
}

/** With the next one. They grow sparser towards the start, so that a handful covers the longest list. */
export function withMark(marks: readonly BlockMark[], next: BlockMark): readonly BlockMark[] {
  const farness = (mark: BlockMark | undefined) => mark && Math.floor(Math.log2(next.at - mark.at))
  return [...marks.filter((mark, index) => farness(mark) !== farness(marks[index - 1])), next]
}

/** How many entries are read. */
export const markedEnd = (marks: readonly BlockMark[]): number => (marks.at(-1)?.at ?? -1) + 1
