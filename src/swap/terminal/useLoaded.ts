import { useQuery } from '@tanstack/react-query'

/** What `load` gives for `key`: asked once each time the key is shown, and never mistaken for another key's answer. */
export function useLoaded<Data>(key: readonly unknown[], load: () => Promise<Data>): Data | undefined {
  return useQuery({ queryKey: ['terminal', ...key], queryFn: load, gcTime: 0, networkMode: 'always' }).data
}
