import { ROUTES } from '@/app.routes';
import { startApp } from '@/app.start';

startApp(ROUTES).catch(console.error);
