/** What a message holds is drawn by a component of its type; all of them take and tell the same. */
export interface ContentProps {
  content: string
  /** The user wrote it. */
  self?: boolean
  /** A long press asks for its removal. */
  deletable?: boolean
}

export interface ContentEvents {
  preview: []
  longpress: []
}
