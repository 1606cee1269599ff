/** Sets a `data-*` attribute, or takes it away when there is no value. */
export function setOrRemove(dataset: DOMStringMap, name: string, value: string | undefined): void {
  if (value === undefined) delete dataset[name]
  else dataset[name] = value
}
