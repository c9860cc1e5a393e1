import { setAdminView } from '../../common/staff/office-config.ts'
import { registerAccountReset } from '../kit/account/account-resets.ts'

/** The next account sees the office as everybody does. */
registerAccountReset('team-app', () => setAdminView(false))
