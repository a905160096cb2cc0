import { useSearchHistory } from '@/utils/search-history'

export const useLessonSearches = () => useSearchHistory('lessonSearchHistory', 20)
