import { register } from 'tsx/esm/api'

register()
const { makeTables } = await import('./make-tables.ts')
process.on('disconnect', () => process.exit())
process.on('message', async (order) => {
  await makeTables(order)
  // The service may have ended meanwhile: then this process does, too.
  process.send('made', () => {})
})
