export function isBrethelMember(
  { founder, open }: { founder: string; open: boolean },
  address: string,
  joined: boolean,
  invited: boolean,
): boolean {
  return founder.toLowerCase() === address.toLowerCase() || (joined && (open || invited))
}
