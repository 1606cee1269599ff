/**
 * Deletes the attribute for undefined, because assigning it would store the word “undefined”.
 */
export function setOrRemove(dataset: DOMStringMap, name: string, value: string | undefined): void {
  if (value === undefined) delete dataset[name]
  else dataset[name] = value
}
