import type { ListPage } from '@/utils/paged-list'

/** What people say of a thing, asked for together with it: once it is gone nobody says anything, whatever the service answers. */
export async function unlessGone<Row>(listed: Promise<ListPage<Row>>, isThere: Promise<boolean>): Promise<ListPage<Row>> {
  // It is read after the thing: a refusal that comes before counts as unhandled.
  listed.catch(() => {})
  return (await isThere) ? listed : { rows: [], finished: true }
}
