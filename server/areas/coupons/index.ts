import './rules.ts'
import './codeRules.ts'
