import { ROUTES } from '@/app.routes';
import { startApp } from '@/app.start';
// Every page needs these. Named here they come in the first file, instead of as many small ones after it.
import '@/shared/one-at-a-time';
import '@/shared/reading';
import '@/shared/screen/back.directive';
import '@/shared/screen/on-screen';
import '@/shared/text-model.directive';

startApp(ROUTES).catch(console.error);
