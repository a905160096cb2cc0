/*
 * Checks the time range and the mutual exclusions of the advanced search form without any page
 * around it.
 */
import { expect, it } from 'vitest'
import { useAdvancedSearch } from './advanced-search'

const seconds = (...date: [number, number, number, number?, number?, number?]) => new Date(...date).getTime() / 1000

// Months count from 0, so "4" is May and "1" is February, which ends on the 29th in 2024. Months
// without a year give no bound at all.
it.each([
  [{ beginYear: '2023', overYear: '2023' }, seconds(2023, 0, 1), seconds(2023, 11, 31, 23, 59, 59)],
  [{ beginYear: '2023', beginMonth: '4', overYear: '2024', overMonth: '1' }, seconds(2023, 4, 1), seconds(2024, 1, 29, 23, 59, 59)],
  [{ beginMonth: '4', overMonth: '2' }, null, null],
])('covers whole months and years: %o', (fields, beginTime, overTime) => {
  const search = useAdvancedSearch()
  Object.assign(search.fields, fields)
  expect(search.form()).toMatchObject({ beginTime, overTime })
})

it('keeps choices from contradicting each other', () => {
  const search = useAdvancedSearch()
  search.setSide2('red')
  expect(search.fields).toMatchObject({ side1: 'black', side2: 'red' })
  search.setSide1('')
  expect(search.fields.side2).toBe('')

  // Within the same year the months decide: May to March runs backwards, so form answers null.
  // Moving the end to 2022 then clears the beginning, month included.
  Object.assign(search.fields, { beginMonth: '4', overMonth: '2' })
  search.setBeginYear('2023')
  search.setOverYear('2023')
  expect(search.form()).toBeNull()
  search.setOverYear('2022')
  expect(search.fields).toMatchObject({ beginYear: '', beginMonth: '', overYear: '2022', overMonth: '2' })
})
