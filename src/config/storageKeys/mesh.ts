export const meshKeys = {
  // Key-value store
  held: 'zelvar-mesh-held',
  snapshots: 'zelvar-mesh-snapshots',
}
