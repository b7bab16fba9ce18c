/**
 * How much the page's script holds, in bytes, once the rest is collected. Compiled code grows with use and doesn't count,
 * nor does what the browser keeps for itself.
 */
export async function heldBytes(devtools) {
  const chunks = []
  const take = ({ chunk }) => chunks.push(chunk)
  devtools.on('HeapProfiler.addHeapSnapshotChunk', take)
  await devtools.send('HeapProfiler.collectGarbage')
  await devtools.send('HeapProfiler.takeHeapSnapshot')
  devtools.off('HeapProfiler.addHeapSnapshotChunk', take)

  const { snapshot, nodes } = JSON.parse(chunks.join(''))
  const { node_fields: fields, node_types: types } = snapshot.meta
  const type = fields.indexOf('type')
  const size = fields.indexOf('self_size')
  const ignored = new Set(['code', 'native', 'hidden', 'synthetic'].map(name => types[type].indexOf(name)))
  let bytes = 0
  for (let at = 0; at < nodes.length; at += fields.length) if (!ignored.has(nodes[at + type])) bytes += nodes[at + size]
  return bytes
}
