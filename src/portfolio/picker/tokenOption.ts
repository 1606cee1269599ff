export interface TokenOption {
  /** Unique in its list. */
  key: string
  symbol: string
  /** The symbol that the mark is drawn for, if another. */
  iconSymbol?: string | undefined
  name?: string | undefined
  chainName?: string | undefined
  chainId?: string | undefined
  /** "native" for a network's own coin. */
  address?: string | undefined
  /** A balance or another note; may have line breaks. */
  sub?: string | undefined
  /** The heading of its group. */
  section?: string | undefined
  /** Say whether the token is verified. */
  trust?: boolean | undefined
}

const SHORTEST_ADDRESS = 6

/** An address counts only whole: lookalikes share their ends. */
export function matchingOptions<Option extends TokenOption>(
  options: readonly Option[],
  search: string,
): Option[] {
  const wanted = search.trim().toLowerCase()
  return options.filter(
    ({ symbol, name, chainName, address }) =>
      [symbol, name, chainName].some((words) => words?.toLowerCase().includes(wanted)) ||
      (wanted.length >= SHORTEST_ADDRESS && address?.toLowerCase() === wanted),
  )
}
