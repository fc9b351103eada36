export { LogoMark, LogoMarkDark, LogoMarkLight } from './LogoMark';
