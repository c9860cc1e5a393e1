/*
 * Checks the upload helpers that need no network: file names, configuration and size text.
 */
import { expect, it } from 'vitest'
import { isUploadConfigured, sizeInMb, uploadFileName } from './video-upload.ts'

it('names an uploaded video in plain letters', () => {
  // Each run of other characters becomes one underscore; NFKD splits é into e and a mark, hence
  // "Cafe_".
  expect(['내 영상 (1).mp4', 'Café.mov', ' ★ ', ''].map(uploadFileName)).toEqual([
    '_1_.mp4',
    'Cafe_.mov',
    '_',
    'video.mp4',
  ])
})

it('uploads only to a store that it has both the address and the key of', () => {
  expect(isUploadConfigured()).toBe(false)
  expect(isUploadConfigured({ address: 'https://store.example', anonymousKey: '' })).toBe(false)
  expect(isUploadConfigured({ address: 'https://store.example', anonymousKey: 'k' })).toBe(true)
  expect(sizeInMb(13_107_200)).toBe('12.5MB')
})
