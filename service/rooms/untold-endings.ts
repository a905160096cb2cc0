import type { UntoldEnding } from '@/core/protocol/room'
import type { Accounts } from '../accounts/accounts'
import type { Core } from '../core/core'
import type { Table } from '../core/store'

type Row = UntoldEnding & { uid: number; room: number }

/** How people's games have ended, until their apps have shown it: who closed his own may be away longer than the room lives. */
export class UntoldEndings {
  private readonly accounts: Accounts
  private readonly rows: Table<Row>

  constructor(core: Core, accounts: Accounts) {
    this.accounts = accounts
    this.rows = core.store.table('untold_ending')
  }

  note(uid: number, room: number, ending: UntoldEnding): void {
    if (!this.accounts.get(uid).bot) this.rows.put({ ...ending, uid, room })
  }

  of(uid: number): UntoldEnding[] {
    return this.rows.find({ uid }).map(({ side, end }) => ({ side, end }))
  }

  told(uid: number, room: number): void {
    this.rows.remove({ uid, room })
  }

  forget(uid: number): void {
    this.rows.remove({ uid })
  }
}
