export function scriptsUntilWelcome(folder: string): Set<string>
