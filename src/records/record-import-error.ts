/** Why a record can't be imported; the user reads the message as it stands. */
export class RecordImportError extends Error {
  override readonly name = 'RecordImportError'
}
