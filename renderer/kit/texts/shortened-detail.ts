export function shortenedDetail(message: string, length: number): string {
  return message.length > length ? `${message.slice(0, length)}…` : message
}
