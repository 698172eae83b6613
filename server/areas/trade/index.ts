import './parties.ts'
import './payments.ts'
import './purchases.ts'
import './sales.ts'
