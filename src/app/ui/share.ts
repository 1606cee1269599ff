/** False where there is no share sheet, or the person left it. */
export async function share(data: ShareData): Promise<boolean> {
  try {
    await (navigator as Partial<Navigator>).share?.(data)
    return 'share' in navigator
  } catch {
    return false
  }
}
