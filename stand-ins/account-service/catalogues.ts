import type { AccountFunction } from './functions.ts'

/** Lists that the company publishes for everybody. */
export const catalogueFunctions: Readonly<Record<string, AccountFunction>> = {
  fish_presets_list: () => ({ ok: true, config: { model: 's1' }, presets: voicePresets }),
  // Until lessons are published the application teaches with the ones that it brings along.
  edu_curriculum_get: ({ account }) =>
    account.lessons ? { ok: true, guides: account.lessons } : { ok: false, reason: 'not_published' },
}

const voicePresets = [
  { reference_id: 'stand-in-narrator-calm', label: '차분한 내레이션 (여)' },
  { reference_id: 'stand-in-narrator-deep', label: '낮은 내레이션 (남)' },
  { reference_id: 'stand-in-reviewer', label: '영화 리뷰어 (남)', model_override: 's1-mini' },
  { reference_id: 'stand-in-variety', label: '예능 자막 톤 (여)' },
  { reference_id: 'stand-in-shopping', label: '밝은 쇼핑 소개 (여)' },
  { reference_id: 'stand-in-next-version', label: '다음 버전 목소리', min_app_version: '99.0.0' },
]
