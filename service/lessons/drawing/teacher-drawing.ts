/*
 * Builds a teacher's portrait as SVG from one shared figure and a few looks of his own.
 * `teacherPortrait` finds the looks by number and paints from back to front: ground, back hair,
 * coat, neck, face, fringe, eyes, mouth, extras. The numbers are those of teachers.ts, and a new
 * teacher needs an entry here to get a picture.
 */
import type { Drawing } from './cover-drawing'

interface Looks {
  ground: string
  coat: string
  hair: string
  /** Behind the head, and over the forehead. */
  back: string
  /**
   * Path data in the coordinates of the portrait. The face spans x 79 to 161 and y 65 to 163, and
   * a fringe is drawn to fit its edges.
   */
  fringe: string
  /**
   * Finished SVG, painted last, so it covers what it meets: the beard of 26 hides the shared mouth
   * and brings its own.
   */
  more?: string
}

/**
 * The rings are centred on x 103 and 137, like the eyes.
 */
const glasses = '<g fill="none" stroke="#3b3028" stroke-width="3.5"><circle cx="103" cy="116" r="14"/><circle cx="137" cy="116" r="14"/><path d="M117 114q3-3 6 0M89 113l-8-3M151 113l8-3"/></g>'

/** By the teacher's number. */
const looks: Readonly<Partial<Record<number, Looks>>> = {
  24: {
    ground: '#cfe0e4', coat: '#33517e', hair: '#2f2621', back: '',
    fringe: 'M79 108C74 66 98 54 122 54C150 54 168 70 161 108C156 92 150 86 140 84C118 88 96 84 90 86C83 92 81 98 79 108z', more: glasses,
  },
  25: {
    ground: '#f5dccb', coat: '#a8402f', hair: '#3a2620',
    back: 'M70 112C64 60 94 46 120 46C148 46 176 62 170 114C170 146 176 158 164 170H76C64 158 72 140 70 112z',
    fringe: 'M78 112C74 74 96 56 122 56C150 56 166 80 162 112C150 106 138 94 130 80C118 96 98 106 78 112z',
  },
  26: {
    ground: '#dfe3c8', coat: '#6b5a3c', hair: '#d9d5cd', back: '',
    fringe: 'M78 112C70 92 76 74 88 68C84 82 84 92 86 100zM162 112C170 92 164 74 152 68C156 82 156 92 154 100z',
    more: '<path d="M96 140C104 132 136 132 144 140C146 168 132 186 120 186C108 186 94 168 96 140z" fill="#e6e2da"/><path d="M109 146q11 7 22 0" fill="none" stroke="#a8604a" stroke-width="4" stroke-linecap="round"/><path d="M93 102q9-6 18 0M129 102q9-6 18 0" fill="none" stroke="#cfcabf" stroke-width="5" stroke-linecap="round"/>',
  },
}

/** A friendly face on a quiet ground. */
export function teacherPortrait(id: number): Drawing | null {
  const look = looks[id]
  if (!look) return null
  const { ground, coat, hair, back, fringe, more = '' } = look
  return {
    width: 240, height: 240,
    svg: `<rect width="240" height="240" fill="${ground}"/><path d="${back}" fill="${hair}"/>
      <path d="M28 240C30 198 66 184 98 178H142C174 184 210 198 212 240z" fill="${coat}"/>
      <path d="M102 150H138V180C138 194 102 194 102 180z" fill="#e3b48f"/>
      <ellipse cx="120" cy="114" rx="41" ry="49" fill="#f3cba6"/><path d="${fringe}" fill="${hair}"/>
      <circle cx="103" cy="117" r="4.5" fill="#2f2621"/><circle cx="137" cy="117" r="4.5" fill="#2f2621"/>
      <path d="M107 141q13 11 26 0" fill="none" stroke="#a8604a" stroke-width="4" stroke-linecap="round"/>${more}`,
  }
}
