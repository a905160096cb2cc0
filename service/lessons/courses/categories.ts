export interface CategorySource {
  name: string
  families: readonly string[]
}

/** Photos of boards lead to these names. */
export const categories: readonly CategorySource[] = [
  { name: '象棋开局', families: ['中炮对屏风马', '中炮对顺炮', '飞相局'] },
  { name: '象棋中局', families: ['基本杀法', '战术组合'] },
  { name: '象棋残局', families: ['单车残局', '炮兵残局'] },
]
