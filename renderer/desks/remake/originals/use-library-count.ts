import { useLibrary } from '../../../production/library-picker/use-library.ts'

/** How many films the archive has, also those whose file is gone; null while nobody knows. */
export function useLibraryCount(): number | null {
  const library = useLibrary()
  return library.status === 'listed' ? library.videos.length : null
}
