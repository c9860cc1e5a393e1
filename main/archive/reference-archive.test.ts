import { expect, it } from 'vitest'
import type { RunnerParams } from '../app-core/core.ts'
import { callForTests as call } from '../app-core/core-for-tests.ts'
import { referenceArchiveOperations } from './reference-archive.ts'

function createArchive(state: { readonly updateRequired?: boolean; readonly permissions?: readonly string[] } = {}) {
  const calls: (readonly [method: string, params: RunnerParams])[] = []
  const checkVersion = () => {
    if (state.updateRequired) throw new Error('update_required: 새 버전이 필요해요')
  }
  const operations = referenceArchiveOperations({
    runner: {
      call: async (method, params) => {
        calls.push([method, params])
        return [{ id: 'r1', title: '제목', extra: 1 }]
      },
    },
    account: {
      requireCurrentAppVersion: checkVersion,
      deviceCredential: async () => {
        checkVersion()
        return 'credential'
      },
      hasPermission: (name) => state.permissions?.includes(name) === true,
    },
    readSavedKey: () => null,
    fetchChannelVideos: async () => [],
  })
  return { operations, calls }
}

it('passes requests on for the account, and says nothing where nothing was asked', async () => {
  const { operations, calls } = createArchive()
  expect(await operations.referenceFavoriteSet(call, 'r1', false)).toBeUndefined()
  expect(await operations.referenceListV2(call)).toMatchObject([{ id: 'r1', origin: 'base', bucket: null, extra: 1 }])
  expect(calls).toEqual([
    ['reference.favorite_set', { device_token: 'credential', id: 'r1', favorite: false }],
    ['reference.list_v2', { device_token: 'credential' }],
  ])
})

it('lets only who may do so delete what all accounts share', async () => {
  const refused = createArchive()
  await expect(refused.operations.referenceDelete(call, 'r1')).rejects.toThrow(
    'admin_required: reference.delete에는 관리자 권한이 필요합니다',
  )
  expect(refused.calls).toEqual([])
  const allowed = createArchive({ permissions: ['app.corpus'] })
  expect(await allowed.operations.referenceDelete(call, 'r1')).toBeUndefined()
  expect(allowed.calls).toHaveLength(1)
})

it('reads no channel without the user’s key for the video platform', async () => {
  const { operations } = createArchive()
  const videos = operations.referenceChannelVideos(call, '@channel')
  await expect(videos).rejects.toThrow('YouTube Data API 키가 설정되지 않았습니다.')
})

it('asks nothing while the application must be updated first', async () => {
  const { operations, calls } = createArchive({ updateRequired: true })
  await expect(operations.referenceItemRemove(call, 'r1')).rejects.toThrow('update_required')
  await expect(operations.referenceTaxonomyList(call)).rejects.toThrow('update_required')
  expect(calls).toEqual([])
})
