const videoFileExtensions = 'mp4 mov mkv webm m4v avi ts mts m2ts mpg mpeg wmv flv'.split(' ')

function isVideoFileName(name: string): boolean {
  const extension = /\.([a-z0-9]+)$/i.exec(name.trim())?.[1]?.toLowerCase()
  return extension !== undefined && videoFileExtensions.includes(extension)
}

export const firstVideo = (paths: readonly string[]): string | null => paths.find(isVideoFileName) ?? null
