/** What belongs to the account that has watched many channels for weeks, told by its id. */

export const busyChannelId = (index: number): string => `UCbusy${String(index).padStart(18, '0')}`
export const busyVideoId = (index: number): string => `busy${index.toString(36).padStart(7, '0')}`
export const isBusyVideo = (id: string): boolean => /^busy[\da-z]{7}$/.test(id)
