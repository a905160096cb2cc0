/*
 * Opens the detail page for a club number, trimmed and encoded; a blank one just gives a toast.
 */
import { toast } from '@/kit/dialogs'
import { navigatePage } from '@/utils/navigation'

export function openClub(numbers: string): void {
  const number = numbers.trim()
  if (number) void navigatePage(`/pages/association/detail?number=${encodeURIComponent(number)}`, '无法打开棋社详情')
  else toast('棋社号无效')
}
