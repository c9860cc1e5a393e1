import { type ResumeMemberId, type ResumeSheet, staffResumes } from '../../common/staff/staff-resumes.ts'
import { drawLifePhoto } from './life.ts'
import { personaImages } from './persona-images.ts'
import { pictureAddress } from './picture-address.ts'
import { drawPassportPhoto } from './portraits.ts'

/** A résumé sheet with its pictures. */
export interface StaffResume extends Omit<ResumeSheet, 'gallery'> {
  readonly profile: string
  readonly gallery: readonly { readonly src: string; readonly caption: string }[]
}

/** Some had a proper photo taken for the occasion; the others sent their portrait. */
const passportPhotos = { nolwen: 'nolwen', hotclip: 'dovane', kivra: 'kivra' } as const

function isResumeMember(member: string): member is ResumeMemberId {
  return Object.hasOwn(staffResumes, member)
}

/** The résumé of a member, or null for those who never handed one in. Draws its pictures, so ask when it opens. */
export function staffResume(member: string): StaffResume | null {
  if (!isResumeMember(member)) return null
  const sheet: ResumeSheet = staffResumes[member]
  const photographed = new Map<string, (typeof passportPhotos)[keyof typeof passportPhotos]>(
    Object.entries(passportPhotos),
  ).get(member)
  return {
    ...sheet,
    profile: photographed ? pictureAddress(drawPassportPhoto(photographed)) : personaImages[member].portrait,
    gallery: sheet.gallery.map(({ picture, caption }) => ({ src: pictureAddress(drawLifePhoto(picture)), caption })),
  }
}
