// CLDR 48.0, written by scripts/build-locale-formats.ts.

/**
 * Names of months and weekdays. Each line contains the months, months beside a day, short months, short months beside a
 * day, weekdays from Sunday on, short weekdays, weekdays with one letter (East Asia), and the words for morning and
 * afternoon. An empty list of months is the same as the list before it. `~` is a no-break space.
 */
export const nameLines = `
يناير,فبراير,مارس,أبريل,مايو,يونيو,يوليو,أغسطس,سبتمبر,أكتوبر,نوفمبر,ديسمبر||يناير,فبراير,مارس,أبريل,مايو,يونيو,يوليو,أغسطس,سبتمبر,أكتوبر,نوفمبر,ديسمبر||الأحد,الاثنين,الثلاثاء,الأربعاء,الخميس,الجمعة,السبت|الأحد,الاثنين,الثلاثاء,الأربعاء,الخميس,الجمعة,السبت||ص|م
януари,февруари,март,април,май,юни,юли,август,септември,октомври,ноември,декември||януари,февруари,март,април,май,юни,юли,август,септември,октомври,ноември,декември||неделя,понеделник,вторник,сряда,четвъртък,петък,събота|нд,пн,вт,ср,чт,пт,сб||am|pm
gener,febrer,març,abril,maig,juny,juliol,agost,setembre,octubre,novembre,desembre|de gener,de febrer,de març,d’abril,de maig,de juny,de juliol,d’agost,de setembre,d’octubre,de novembre,de desembre|gen.,febr.,març,abr.,maig,juny,jul.,ag.,set.,oct.,nov.,des.|de gen.,de febr.,de març,d’abr.,de maig,de juny,de jul.,d’ag.,de set.,d’oct.,de nov.,de des.|diumenge,dilluns,dimarts,dimecres,dijous,divendres,dissabte|dg.,dl.,dt.,dc.,dj.,dv.,ds.||a.~m.|p.~m.
1月,2月,3月,4月,5月,6月,7月,8月,9月,10月,11月,12月||1月,2月,3月,4月,5月,6月,7月,8月,9月,10月,11月,12月||星期日,星期一,星期二,星期三,星期四,星期五,星期六|週日,週一,週二,週三,週四,週五,週六|日,一,二,三,四,五,六|上午|下午
leden,únor,březen,duben,květen,červen,červenec,srpen,září,říjen,listopad,prosinec|ledna,února,března,dubna,května,června,července,srpna,září,října,listopadu,prosince|led,úno,bře,dub,kvě,čvn,čvc,srp,zář,říj,lis,pro||neděle,pondělí,úterý,středa,čtvrtek,pátek,sobota|ne,po,út,st,čt,pá,so||dop.|odp.
januar,februar,marts,april,maj,juni,juli,august,september,oktober,november,december||jan.,feb.,mar.,apr.,maj,jun.,jul.,aug.,sep.,okt.,nov.,dec.||søndag,mandag,tirsdag,onsdag,torsdag,fredag,lørdag|søn.,man.,tirs.,ons.,tors.,fre.,lør.||AM|PM
Januar,Februar,März,April,Mai,Juni,Juli,August,September,Oktober,November,Dezember||Jan,Feb,Mär,Apr,Mai,Jun,Jul,Aug,Sep,Okt,Nov,Dez||Sonntag,Montag,Dienstag,Mittwoch,Donnerstag,Freitag,Samstag|So,Mo,Di,Mi,Do,Fr,Sa||AM|PM
Ιανουάριος,Φεβρουάριος,Μάρτιος,Απρίλιος,Μάιος,Ιούνιος,Ιούλιος,Αύγουστος,Σεπτέμβριος,Οκτώβριος,Νοέμβριος,Δεκέμβριος|Ιανουαρίου,Φεβρουαρίου,Μαρτίου,Απριλίου,Μαΐου,Ιουνίου,Ιουλίου,Αυγούστου,Σεπτεμβρίου,Οκτωβρίου,Νοεμβρίου,Δεκεμβρίου|Ιαν,Φεβ,Μαρ,Απρ,Μαΐ,Ιουν,Ιουλ,Αυγ,Σεπ,Οκτ,Νοε,Δεκ||Κυριακή,Δευτέρα,Τρίτη,Τετάρτη,Πέμπτη,Παρασκευή,Σάββατο|Κυρ,Δευ,Τρί,Τετ,Πέμ,Παρ,Σάβ||π.μ.|μ.μ.
January,February,March,April,May,June,July,August,September,October,November,December||Jan,Feb,Mar,Apr,May,Jun,Jul,Aug,Sep,Oct,Nov,Dec||Sunday,Monday,Tuesday,Wednesday,Thursday,Friday,Saturday|Sun,Mon,Tue,Wed,Thu,Fri,Sat||AM|PM
enero,febrero,marzo,abril,mayo,junio,julio,agosto,septiembre,octubre,noviembre,diciembre||ene,feb,mar,abr,may,jun,jul,ago,sept,oct,nov,dic||domingo,lunes,martes,miércoles,jueves,viernes,sábado|dom,lun,mar,mié,jue,vie,sáb||a.~m.|p.~m.
tammikuu,helmikuu,maaliskuu,huhtikuu,toukokuu,kesäkuu,heinäkuu,elokuu,syyskuu,lokakuu,marraskuu,joulukuu|tammikuuta,helmikuuta,maaliskuuta,huhtikuuta,toukokuuta,kesäkuuta,heinäkuuta,elokuuta,syyskuuta,lokakuuta,marraskuuta,joulukuuta|tammi,helmi,maalis,huhti,touko,kesä,heinä,elo,syys,loka,marras,joulu||sunnuntai,maanantai,tiistai,keskiviikko,torstai,perjantai,lauantai|su,ma,ti,ke,to,pe,la||ap.|ip.
janvier,février,mars,avril,mai,juin,juillet,août,septembre,octobre,novembre,décembre||janv.,févr.,mars,avr.,mai,juin,juil.,août,sept.,oct.,nov.,déc.||dimanche,lundi,mardi,mercredi,jeudi,vendredi,samedi|dim.,lun.,mar.,mer.,jeu.,ven.,sam.||AM|PM
ינואר,פברואר,מרץ,אפריל,מאי,יוני,יולי,אוגוסט,ספטמבר,אוקטובר,נובמבר,דצמבר||ינו׳,פבר׳,מרץ,אפר׳,מאי,יוני,יולי,אוג׳,ספט׳,אוק׳,נוב׳,דצמ׳||יום ראשון,יום שני,יום שלישי,יום רביעי,יום חמישי,יום שישי,יום שבת|יום א׳,יום ב׳,יום ג׳,יום ד׳,יום ה׳,יום ו׳,שבת||AM|PM
január,február,március,április,május,június,július,augusztus,szeptember,október,november,december||jan.,febr.,márc.,ápr.,máj.,jún.,júl.,aug.,szept.,okt.,nov.,dec.||vasárnap,hétfő,kedd,szerda,csütörtök,péntek,szombat|V,H,K,Sze,Cs,P,Szo||de.|du.
janúar,febrúar,mars,apríl,maí,júní,júlí,ágúst,september,október,nóvember,desember||jan.,feb.,mar.,apr.,maí,jún.,júl.,ágú.,sep.,okt.,nóv.,des.||sunnudagur,mánudagur,þriðjudagur,miðvikudagur,fimmtudagur,föstudagur,laugardagur|sun.,mán.,þri.,mið.,fim.,fös.,lau.||f.h.|e.h.
gennaio,febbraio,marzo,aprile,maggio,giugno,luglio,agosto,settembre,ottobre,novembre,dicembre||gen,feb,mar,apr,mag,giu,lug,ago,set,ott,nov,dic||domenica,lunedì,martedì,mercoledì,giovedì,venerdì,sabato|dom,lun,mar,mer,gio,ven,sab||AM|PM
1月,2月,3月,4月,5月,6月,7月,8月,9月,10月,11月,12月||1月,2月,3月,4月,5月,6月,7月,8月,9月,10月,11月,12月||日曜日,月曜日,火曜日,水曜日,木曜日,金曜日,土曜日|日,月,火,水,木,金,土|日,月,火,水,木,金,土|午前|午後
1월,2월,3월,4월,5월,6월,7월,8월,9월,10월,11월,12월||1월,2월,3월,4월,5월,6월,7월,8월,9월,10월,11월,12월||일요일,월요일,화요일,수요일,목요일,금요일,토요일|일,월,화,수,목,금,토|일,월,화,수,목,금,토|오전|오후
januari,februari,maart,april,mei,juni,juli,augustus,september,oktober,november,december||jan,feb,mrt,apr,mei,jun,jul,aug,sep,okt,nov,dec||zondag,maandag,dinsdag,woensdag,donderdag,vrijdag,zaterdag|zo,ma,di,wo,do,vr,za||a.m.|p.m.
januar,februar,mars,april,mai,juni,juli,august,september,oktober,november,desember||jan,feb,mar,apr,mai,jun,jul,aug,sep,okt,nov,des||søndag,mandag,tirsdag,onsdag,torsdag,fredag,lørdag|søn.,man.,tir.,ons.,tor.,fre.,lør.||a.m.|p.m.
styczeń,luty,marzec,kwiecień,maj,czerwiec,lipiec,sierpień,wrzesień,październik,listopad,grudzień|stycznia,lutego,marca,kwietnia,maja,czerwca,lipca,sierpnia,września,października,listopada,grudnia|sty,lut,mar,kwi,maj,cze,lip,sie,wrz,paź,lis,gru||niedziela,poniedziałek,wtorek,środa,czwartek,piątek,sobota|niedz.,pon.,wt.,śr.,czw.,pt.,sob.||AM|PM
janeiro,fevereiro,março,abril,maio,junho,julho,agosto,setembro,outubro,novembro,dezembro||jan.,fev.,mar.,abr.,mai.,jun.,jul.,ago.,set.,out.,nov.,dez.||domingo,segunda-feira,terça-feira,quarta-feira,quinta-feira,sexta-feira,sábado|dom.,seg.,ter.,qua.,qui.,sex.,sáb.||AM|PM
schaner,favrer,mars,avrigl,matg,zercladur,fanadur,avust,settember,october,november,december|da schaner,da favrer,da mars,d’avrigl,da matg,da zercladur,da fanadur,d’avust,da settember,d’october,da november,da december|schan.,favr.,mars,avr.,matg,zercl.,fan.,avust,sett.,oct.,nov.,dec.||dumengia,glindesdi,mardi,mesemna,gievgia,venderdi,sonda|du,gli,ma,me,gie,ve,so||AM|PM
ianuarie,februarie,martie,aprilie,mai,iunie,iulie,august,septembrie,octombrie,noiembrie,decembrie||ian.,feb.,mar.,apr.,mai,iun.,iul.,aug.,sept.,oct.,nov.,dec.||duminică,luni,marți,miercuri,joi,vineri,sâmbătă|dum.,lun.,mar.,mie.,joi,vin.,sâm.||a.m.|p.m.
январь,февраль,март,апрель,май,июнь,июль,август,сентябрь,октябрь,ноябрь,декабрь|января,февраля,марта,апреля,мая,июня,июля,августа,сентября,октября,ноября,декабря|янв.,февр.,март,апр.,май,июнь,июль,авг.,сент.,окт.,нояб.,дек.|янв.,февр.,мар.,апр.,мая,июн.,июл.,авг.,сент.,окт.,нояб.,дек.|воскресенье,понедельник,вторник,среда,четверг,пятница,суббота|вс,пн,вт,ср,чт,пт,сб||AM|PM
siječanj,veljača,ožujak,travanj,svibanj,lipanj,srpanj,kolovoz,rujan,listopad,studeni,prosinac|siječnja,veljače,ožujka,travnja,svibnja,lipnja,srpnja,kolovoza,rujna,listopada,studenoga,prosinca|sij,velj,ožu,tra,svi,lip,srp,kol,ruj,lis,stu,pro||nedjelja,ponedjeljak,utorak,srijeda,četvrtak,petak,subota|ned,pon,uto,sri,čet,pet,sub||AM|PM
január,február,marec,apríl,máj,jún,júl,august,september,október,november,december|januára,februára,marca,apríla,mája,júna,júla,augusta,septembra,októbra,novembra,decembra|jan,feb,mar,apr,máj,jún,júl,aug,sep,okt,nov,dec||nedeľa,pondelok,utorok,streda,štvrtok,piatok,sobota|ne,po,ut,st,št,pi,so||AM|PM
janar,shkurt,mars,prill,maj,qershor,korrik,gusht,shtator,tetor,nëntor,dhjetor||jan,shk,mar,pri,maj,qer,korr,gush,sht,tet,nën,dhj||e diel,e hënë,e martë,e mërkurë,e enjte,e premte,e shtunë|die,hën,mar,mër,enj,pre,sht||p.d.|m.d.
januari,februari,mars,april,maj,juni,juli,augusti,september,oktober,november,december||jan.,feb.,mars,apr.,maj,juni,juli,aug.,sep.,okt.,nov.,dec.||söndag,måndag,tisdag,onsdag,torsdag,fredag,lördag|sön,mån,tis,ons,tors,fre,lör||fm|em
มกราคม,กุมภาพันธ์,มีนาคม,เมษายน,พฤษภาคม,มิถุนายน,กรกฎาคม,สิงหาคม,กันยายน,ตุลาคม,พฤศจิกายน,ธันวาคม||ม.ค.,ก.พ.,มี.ค.,เม.ย.,พ.ค.,มิ.ย.,ก.ค.,ส.ค.,ก.ย.,ต.ค.,พ.ย.,ธ.ค.||วันอาทิตย์,วันจันทร์,วันอังคาร,วันพุธ,วันพฤหัสบดี,วันศุกร์,วันเสาร์|อาทิตย์,จันทร์,อังคาร,พุธ,พฤหัส,ศุกร์,เสาร์||AM|PM
Ocak,Şubat,Mart,Nisan,Mayıs,Haziran,Temmuz,Ağustos,Eylül,Ekim,Kasım,Aralık||Oca,Şub,Mar,Nis,May,Haz,Tem,Ağu,Eyl,Eki,Kas,Ara||Pazar,Pazartesi,Salı,Çarşamba,Perşembe,Cuma,Cumartesi|Paz,Pzt,Sal,Çar,Per,Cum,Cmt||ÖÖ|ÖS
جنوری,فروری,مارچ,اپریل,مئی,جون,جولائی,اگست,ستمبر,اکتوبر,نومبر,دسمبر||جنوری,فروری,مارچ,اپریل,مئی,جون,جولائی,اگست,ستمبر,اکتوبر,نومبر,دسمبر||اتوار,پیر,منگل,بدھ,جمعرات,جمعہ,ہفتہ|اتوار,پیر,منگل,بدھ,جمعرات,جمعہ,ہفتہ||AM|PM
Januari,Februari,Maret,April,Mei,Juni,Juli,Agustus,September,Oktober,November,Desember||Jan,Feb,Mar,Apr,Mei,Jun,Jul,Agu,Sep,Okt,Nov,Des||Minggu,Senin,Selasa,Rabu,Kamis,Jumat,Sabtu|Min,Sen,Sel,Rab,Kam,Jum,Sab||AM|PM
січень,лютий,березень,квітень,травень,червень,липень,серпень,вересень,жовтень,листопад,грудень|січня,лютого,березня,квітня,травня,червня,липня,серпня,вересня,жовтня,листопада,грудня|січ.,лют.,бер.,квіт.,трав.,черв.,лип.,серп.,вер.,жовт.,лист.,груд.||неділя,понеділок,вівторок,середа,четвер,пʼятниця,субота|нд,пн,вт,ср,чт,пт,сб||дп|пп
студзень,люты,сакавік,красавік,май,чэрвень,ліпень,жнівень,верасень,кастрычнік,лістапад,снежань|студзеня,лютага,сакавіка,красавіка,мая,чэрвеня,ліпеня,жніўня,верасня,кастрычніка,лістапада,снежня|сту,лют,сак,кра,май,чэр,ліп,жні,вер,кас,ліс,сне|сту,лют,сак,кра,мая,чэр,ліп,жні,вер,кас,ліс,сне|нядзеля,панядзелак,аўторак,серада,чацвер,пятніца,субота|нд,пн,аў,ср,чц,пт,сб||AM|PM
januar,februar,marec,april,maj,junij,julij,avgust,september,oktober,november,december||jan.,feb.,mar.,apr.,maj,jun.,jul.,avg.,sep.,okt.,nov.,dec.||nedelja,ponedeljek,torek,sreda,četrtek,petek,sobota|ned.,pon.,tor.,sre.,čet.,pet.,sob.||dop.|pop.
jaanuar,veebruar,märts,aprill,mai,juuni,juuli,august,september,oktoober,november,detsember||jaan,veebr,märts,apr,mai,juuni,juuli,aug,sept,okt,nov,dets||pühapäev,esmaspäev,teisipäev,kolmapäev,neljapäev,reede,laupäev|P,E,T,K,N,R,L||AM|PM
janvāris,februāris,marts,aprīlis,maijs,jūnijs,jūlijs,augusts,septembris,oktobris,novembris,decembris||janv.,febr.,marts,apr.,maijs,jūn.,jūl.,aug.,sept.,okt.,nov.,dec.||Svētdiena,Pirmdiena,Otrdiena,Trešdiena,Ceturtdiena,Piektdiena,Sestdiena|Svētd.,Pirmd.,Otrd.,Trešd.,Ceturtd.,Piektd.,Sestd.||priekšp.|pēcp.
sausis,vasaris,kovas,balandis,gegužė,birželis,liepa,rugpjūtis,rugsėjis,spalis,lapkritis,gruodis|sausio,vasario,kovo,balandžio,gegužės,birželio,liepos,rugpjūčio,rugsėjo,spalio,lapkričio,gruodžio|sausis,vasaris,kovas,balandis,gegužė,birželis,liepa,rugpjūtis,rugsėjis,spalis,lapkritis,gruodis||sekmadienis,pirmadienis,antradienis,trečiadienis,ketvirtadienis,penktadienis,šeštadienis|sk,pr,an,tr,kt,pn,št||priešpiet|popiet
Январ,Феврал,Март,Апрел,Май,Июн,Июл,Август,Сентябр,Октябр,Ноябр,Декабр||Янв,Фев,Мар,Апр,Май,Июн,Июл,Авг,Сен,Окт,Ноя,Дек||Якшанбе,Душанбе,Сешанбе,Чоршанбе,Панҷшанбе,Ҷумъа,Шанбе|Яшб,Дшб,Сшб,Чшб,Пшб,Ҷмъ,Шнб||AM|PM
ژانویه,فوریه,مارس,آوریل,مه,ژوئن,ژوئیه,اوت,سپتامبر,اکتبر,نوامبر,دسامبر||ژانویه,فوریه,مارس,آوریل,مه,ژوئن,ژوئیه,اوت,سپتامبر,اکتبر,نوامبر,دسامبر||یکشنبه,دوشنبه,سه‌شنبه,چهارشنبه,پنجشنبه,جمعه,شنبه|یکشنبه,دوشنبه,سه‌شنبه,چهارشنبه,پنجشنبه,جمعه,شنبه||ق.ظ.|ب.ظ.
Tháng 1,Tháng 2,Tháng 3,Tháng 4,Tháng 5,Tháng 6,Tháng 7,Tháng 8,Tháng 9,Tháng 10,Tháng 11,Tháng 12|tháng 1,tháng 2,tháng 3,tháng 4,tháng 5,tháng 6,tháng 7,tháng 8,tháng 9,tháng 10,tháng 11,tháng 12|Tháng 1,Tháng 2,Tháng 3,Tháng 4,Tháng 5,Tháng 6,Tháng 7,Tháng 8,Tháng 9,Tháng 10,Tháng 11,Tháng 12|thg 1,thg 2,thg 3,thg 4,thg 5,thg 6,thg 7,thg 8,thg 9,thg 10,thg 11,thg 12|Chủ Nhật,Thứ Hai,Thứ Ba,Thứ Tư,Thứ Năm,Thứ Sáu,Thứ Bảy|CN,Thứ 2,Thứ 3,Thứ 4,Thứ 5,Thứ 6,Thứ 7||SA|CH
հունվար,փետրվար,մարտ,ապրիլ,մայիս,հունիս,հուլիս,օգոստոս,սեպտեմբեր,հոկտեմբեր,նոյեմբեր,դեկտեմբեր|հունվարի,փետրվարի,մարտի,ապրիլի,մայիսի,հունիսի,հուլիսի,օգոստոսի,սեպտեմբերի,հոկտեմբերի,նոյեմբերի,դեկտեմբերի|հնվ,փտվ,մրտ,ապր,մյս,հնս,հլս,օգս,սեպ,հոկ,նոյ,դեկ||կիրակի,երկուշաբթի,երեքշաբթի,չորեքշաբթի,հինգշաբթի,ուրբաթ,շաբաթ|կիր,երկ,երք,չրք,հնգ,ուր,շբթ||AM|PM
yanvar,fevral,mart,aprel,may,iyun,iyul,avqust,sentyabr,oktyabr,noyabr,dekabr||yan,fev,mar,apr,may,iyn,iyl,avq,sen,okt,noy,dek||bazar,bazar ertəsi,çərşənbə axşamı,çərşənbə,cümə axşamı,cümə,şənbə|B.,B.E.,Ç.A.,Ç.,C.A.,C.,Ş.||AM|PM
urtarrila,otsaila,martxoa,apirila,maiatza,ekaina,uztaila,abuztua,iraila,urria,azaroa,abendua||urt.,ots.,mar.,api.,mai.,eka.,uzt.,abu.,ira.,urr.,aza.,abe.||igandea,astelehena,asteartea,asteazkena,osteguna,ostirala,larunbata|ig.,al.,ar.,az.,og.,or.,lr.||AM|PM
januar,februar,měrc,apryl,meja,junij,julij,awgust,september,oktober,nowember,december|januara,februara,měrca,apryla,meje,junija,julija,awgusta,septembra,oktobra,nowembra,decembra|jan,feb,měr,apr,mej,jun,jul,awg,sep,okt,now,dec|jan.,feb.,měr.,apr.,mej.,jun.,jul.,awg.,sep.,okt.,now.,dec.|njedźela,póndźela,wutora,srjeda,štwórtk,pjatk,sobota|nje,pón,wut,srj,štw,pja,sob||dop.|pop.
јануари,февруари,март,април,мај,јуни,јули,август,септември,октомври,ноември,декември||јан.,фев.,мар.,апр.,мај,јун.,јул.,авг.,сеп.,окт.,ное.,дек.||недела,понеделник,вторник,среда,четврток,петок,сабота|нед.,пон.,вто.,сре.,чет.,пет.,саб.||претпл.|попл.
Pherekgong,Hlakola,Hlakubele,Mmesa,Motsheanong,Phupjane,Phupu,Phato,Lwetse,Mphalane,Pudungwana,Tshitwe||Phe,Kol,Hlb,Mme,Mot,Jan,Upu,Pha,Leo,Mph,Pun,Tsh||Sontaha,Mantaha,Labobedi,Laboraro,Labone,Labohlano,Moqebelo|Son,Mma,Bed,Rar,Ne,Hla,Moq||AM|PM
January,February,March,April,May,June,July,August,September,October,November,December||Jan,Feb,Mar,Apr,May,Jun,Jul,Aug,Sept,Oct,Nov,Dec||Sunday,Monday,Tuesday,Wednesday,Thursday,Friday,Saturday|Sun,Mon,Tue,Wed,Thu,Fri,Sat||am|pm
Ferikgong,Tlhakole,Mopitlo,Moranang,Motsheganang,Seetebosigo,Phukwi,Phatwe,Lwetse,Diphalane,Ngwanatsele,Sedimonthole||Fer,Tlh,Mop,Mor,Mot,See,Phu,Pha,Lwe,Dip,Ngw,Sed||Tshipi,Mosupologo,Labobedi,Laboraro,Labone,Labotlhano,Matlhatso|Tsh,Mos,Labb,Labr,Labn,Labt,Mat||AM|PM
Janyuwari,Februwari,Matshi,Epreli,Meyi,Juni,Julayi,Agasti,Septemba,Okthoba,Novemba,Disemba|Janyuwari,Februwari,Matshi,Epreli,Meyi,Juni,Julayi,Agasti,Septemba,Okthobha,Novemba,Disemba|Jan,Feb,Mat,Epr,Mey,Jun,Jul,Aga,Sep,Okt,Nov,Dis|Jan,Feb,Mat,Epr,Mey,Jun,Jul,Aga,Sept,Okt,Nov,Dis|Cawe,Mvulo,Lwesibini,Lwesithathu,Lwesine,Lwesihlanu,Mgqibelo|Caw,Mvu,Bin,Tha,Sin,Hla,Mgq||AM|PM
Januwari,Februwari,Mashi,Ephreli,Meyi,Juni,Julayi,Agasti,Septhemba,Okthoba,Novemba,Disemba||Jan,Feb,Mas,Eph,Mey,Jun,Jul,Aga,Sep,Okt,Nov,Dis||ISonto,UMsombuluko,ULwesibili,ULwesithathu,ULwesine,ULwesihlanu,UMgqibelo|Son,Mso,Bil,Tha,Sin,Hla,Mgq||AM|PM
Januarie,Februarie,Maart,April,Mei,Junie,Julie,Augustus,September,Oktober,November,Desember||Jan.,Feb.,Mrt.,Apr.,Mei,Jun.,Jul.,Aug.,Sep.,Okt.,Nov.,Des.||Sondag,Maandag,Dinsdag,Woensdag,Donderdag,Vrydag,Saterdag|So.,Ma.,Di.,Wo.,Do.,Vr.,Sa.||vm.|nm.
იანვარი,თებერვალი,მარტი,აპრილი,მაისი,ივნისი,ივლისი,აგვისტო,სექტემბერი,ოქტომბერი,ნოემბერი,დეკემბერი||იან,თებ,მარ,აპრ,მაი,ივნ,ივლ,აგვ,სექ,ოქტ,ნოე,დეკ||კვირა,ორშაბათი,სამშაბათი,ოთხშაბათი,ხუთშაბათი,პარასკევი,შაბათი|კვი,ორშ,სამ,ოთხ,ხუთ,პარ,შაბ||AM|PM
januar,februar,mars,apríl,mai,juni,juli,august,september,oktober,november,desember||jan,feb,mar,apr,mai,jun,jul,aug,sep,okt,nov,des||sunnudagur,mánadagur,týsdagur,mikudagur,hósdagur,fríggjadagur,leygardagur|sun,mán,týs,mik,hós,frí,ley||AM|PM
जनवरी,फ़रवरी,मार्च,अप्रैल,मई,जून,जुलाई,अगस्त,सितंबर,अक्टूबर,नवंबर,दिसंबर||जन॰,फ़र॰,मार्च,अप्रैल,मई,जून,जुल॰,अग॰,सित॰,अक्टू॰,नव॰,दिस॰||रविवार,सोमवार,मंगलवार,बुधवार,गुरुवार,शुक्रवार,शनिवार|रवि,सोम,मंगल,बुध,गुरु,शुक्र,शनि||am|pm
Jannar,Frar,Marzu,April,Mejju,Ġunju,Lulju,Awwissu,Settembru,Ottubru,Novembru,Diċembru||Jan,Fra,Mar,Apr,Mej,Ġun,Lul,Aww,Set,Ott,Nov,Diċ||Il-Ħadd,It-Tnejn,It-Tlieta,L-Erbgħa,Il-Ħamis,Il-Ġimgħa,Is-Sibt|Ħad,Tne,Tli,Erb,Ħam,Ġim,Sib||AM|PM
ođđajagemánnu,guovvamánnu,njukčamánnu,cuoŋománnu,miessemánnu,geassemánnu,suoidnemánnu,borgemánnu,čakčamánnu,golggotmánnu,skábmamánnu,juovlamánnu||ođđj,guov,njuk,cuo,mies,geas,suoi,borg,čakč,golg,skáb,juov||sotnabeaivi,vuossárga,maŋŋebárga,gaskavahkku,duorasdat,bearjadat,lávvardat|sotn,vuos,maŋ,gask,duor,bear,láv||i.b.|e.b.
יאַנואַר,פֿעברואַר,מערץ,אַפּריל,מיי,יוני,יולי,אויגוסט,סעפּטעמבער,אקטאבער,נאוועמבער,דעצעמבער||יאַנ,פֿעב,מערץ,אַפּר,מיי,יוני,יולי,אויג,סעפּ,אקט,נאוו,דעצ||זונטיק,מאָנטיק,דינסטיק,מיטוואך,דאנערשטיק,פֿרײַטיק,שבת|זונטיק,מאָנטיק,דינסטיק,מיטוואך,דאנערשטיק,פֿרײַטיק,שבת||פֿאַרמיטאָג|נאָכמיטאָג
Januari,Februari,Mac,April,Mei,Jun,Julai,Ogos,September,Oktober,November,Disember||Jan,Feb,Mac,Apr,Mei,Jun,Jul,Ogo,Sep,Okt,Nov,Dis||Ahad,Isnin,Selasa,Rabu,Khamis,Jumaat,Sabtu|Ahd,Isn,Sel,Rab,Kha,Jum,Sab||PG|PTG
Қаңтар,Ақпан,Наурыз,Сәуір,Мамыр,Маусым,Шілде,Тамыз,Қыркүйек,Қазан,Қараша,Желтоқсан|қаңтар,ақпан,наурыз,сәуір,мамыр,маусым,шілде,тамыз,қыркүйек,қазан,қараша,желтоқсан|қаң.,ақп.,нау.,сәу.,мам.,мау.,шіл.,там.,қыр.,қаз.,қар.,жел.||жексенбі,дүйсенбі,сейсенбі,сәрсенбі,бейсенбі,жұма,сенбі|жс,дс,сс,ср,бс,жм,сб||AM|PM
Январь,Февраль,Март,Апрель,Май,Июнь,Июль,Август,Сентябрь,Октябрь,Ноябрь,Декабрь|январь,февраль,март,апрель,май,июнь,июль,август,сентябрь,октябрь,ноябрь,декабрь|Янв,Фев,Мар,Апр,Май,Июн,Июл,Авг,Сен,Окт,Ноя,Дек|янв.,фев.,мар.,апр.,май,июн.,июл.,авг.,сен.,окт.,ноя.,дек.|жекшемби,дүйшөмбү,шейшемби,шаршемби,бейшемби,жума,ишемби|жек.,дүй.,шейш.,шарш.,бейш.,жума,ишм.||тң|тк
Januari,Februari,Machi,Aprili,Mei,Juni,Julai,Agosti,Septemba,Oktoba,Novemba,Desemba||Jan,Feb,Mac,Apr,Mei,Jun,Jul,Ago,Sep,Okt,Nov,Des||Jumapili,Jumatatu,Jumanne,Jumatano,Alhamisi,Ijumaa,Jumamosi|Jumapili,Jumatatu,Jumanne,Jumatano,Alhamisi,Ijumaa,Jumamosi||AM|PM
Ýanwar,Fewral,Mart,Aprel,Maý,Iýun,Iýul,Awgust,Sentýabr,Oktýabr,Noýabr,Dekabr|ýanwar,fewral,mart,aprel,maý,iýun,iýul,awgust,sentýabr,oktýabr,noýabr,dekabr|Ýan,Few,Mar,Apr,Maý,Iýun,Iýul,Awg,Sen,Okt,Noý,Dek|ýan,few,mart,apr,maý,iýun,iýul,awg,sen,okt,noý,dek|Ýekşenbe,Duşenbe,Sişenbe,Çarşenbe,Penşenbe,Anna,Şenbe|Ýek,Duş,Siş,Çar,Pen,Ann,Şen||go.öň|go.soň
Yanvar,Fevral,Mart,Aprel,May,Iyun,Iyul,Avgust,Sentabr,Oktabr,Noyabr,Dekabr|yanvar,fevral,mart,aprel,may,iyun,iyul,avgust,sentabr,oktabr,noyabr,dekabr|Yan,Fev,Mar,Apr,May,Iyn,Iyl,Avg,Sen,Okt,Noy,Dek|yan,fev,mar,apr,may,iyn,iyl,avg,sen,okt,noy,dek|yakshanba,dushanba,seshanba,chorshanba,payshanba,juma,shanba|Yak,Dush,Sesh,Chor,Pay,Jum,Shan||TO|TK
гыйнвар,февраль,март,апрель,май,июнь,июль,август,сентябрь,октябрь,ноябрь,декабрь||гыйн.,фев.,мар.,апр.,май,июнь,июль,авг.,сент.,окт.,нояб.,дек.||якшәмбе,дүшәмбе,сишәмбе,чәршәмбе,пәнҗешәмбе,җомга,шимбә|якш.,дүш.,сиш.,чәр.,пәнҗ.,җом.,шим.||AM|PM
জানুয়ারি,ফেব্রুয়ারি,মার্চ,এপ্রিল,মে,জুন,জুলাই,আগস্ট,সেপ্টেম্বর,অক্টোবর,নভেম্বর,ডিসেম্বর||জানু,ফেব,মার্চ,এপ্রিল,মে,জুন,জুলাই,আগস্ট,সেপ্টেঃ,অক্টোঃ,নভেঃ,ডিসেঃ||রবিবার,সোমবার,মঙ্গলবার,বুধবার,বৃহস্পতিবার,শুক্রবার,শনিবার|রবি,সোম,মঙ্গল,বুধ,বৃহস্পতি,শুক্র,শনি||AM|PM
ਜਨਵਰੀ,ਫ਼ਰਵਰੀ,ਮਾਰਚ,ਅਪ੍ਰੈਲ,ਮਈ,ਜੂਨ,ਜੁਲਾਈ,ਅਗਸਤ,ਸਤੰਬਰ,ਅਕਤੂਬਰ,ਨਵੰਬਰ,ਦਸੰਬਰ||ਜਨ,ਫ਼ਰ,ਮਾਰਚ,ਅਪ੍ਰੈ,ਮਈ,ਜੂਨ,ਜੁਲਾ,ਅਗ,ਸਤੰ,ਅਕਤੂ,ਨਵੰ,ਦਸੰ||ਐਤਵਾਰ,ਸੋਮਵਾਰ,ਮੰਗਲਵਾਰ,ਬੁੱਧਵਾਰ,ਵੀਰਵਾਰ,ਸ਼ੁੱਕਰਵਾਰ,ਸ਼ਨੀਵਾਰ|ਐਤ,ਸੋਮ,ਮੰਗਲ,ਬੁੱਧ,ਵੀਰ,ਸ਼ੁੱਕਰ,ਸ਼ਨੀ||AM|PM
જાન્યુઆરી,ફેબ્રુઆરી,માર્ચ,એપ્રિલ,મે,જૂન,જુલાઈ,ઑગસ્ટ,સપ્ટેમ્બર,ઑક્ટોબર,નવેમ્બર,ડિસેમ્બર||જાન્યુ,ફેબ્રુ,માર્ચ,એપ્રિલ,મે,જૂન,જુલાઈ,ઑગસ્ટ,સપ્ટે,ઑક્ટો,નવે,ડિસે||રવિવાર,સોમવાર,મંગળવાર,બુધવાર,ગુરુવાર,શુક્રવાર,શનિવાર|રવિ,સોમ,મંગળ,બુધ,ગુરુ,શુક્ર,શનિ||AM|PM
ଜାନୁଆରୀ,ଫେବୃଆରୀ,ମାର୍ଚ୍ଚ,ଅପ୍ରେଲ,ମଇ,ଜୁନ,ଜୁଲାଇ,ଅଗଷ୍ଟ,ସେପ୍ଟେମ୍ବର,ଅକ୍ଟୋବର,ନଭେମ୍ବର,ଡିସେମ୍ବର||ଜାନୁଆରୀ,ଫେବୃଆରୀ,ମାର୍ଚ୍ଚ,ଅପ୍ରେଲ,ମଇ,ଜୁନ,ଜୁଲାଇ,ଅଗଷ୍ଟ,ସେପ୍ଟେମ୍ବର,ଅକ୍ଟୋବର,ନଭେମ୍ବର,ଡିସେମ୍ବର||ରବିବାର,ସୋମବାର,ମଙ୍ଗଳବାର,ବୁଧବାର,ଗୁରୁବାର,ଶୁକ୍ରବାର,ଶନିବାର|ରବି,ସୋମ,ମଙ୍ଗଳ,ବୁଧ,ଗୁରୁ,ଶୁକ୍ର,ଶନି||AM|PM
ஜனவரி,பிப்ரவரி,மார்ச்,ஏப்ரல்,மே,ஜூன்,ஜூலை,ஆகஸ்ட்,செப்டம்பர்,அக்டோபர்,நவம்பர்,டிசம்பர்||ஜன.,பிப்.,மார்.,ஏப்.,மே,ஜூன்,ஜூலை,ஆக.,செப்.,அக்.,நவ.,டிச.||ஞாயிறு,திங்கள்,செவ்வாய்,புதன்,வியாழன்,வெள்ளி,சனி|ஞாயி.,திங்.,செவ்.,புத.,வியா.,வெள்.,சனி||AM|PM
జనవరి,ఫిబ్రవరి,మార్చి,ఏప్రిల్,మే,జూన్,జులై,ఆగస్టు,సెప్టెంబర్,అక్టోబర్,నవంబర్,డిసెంబర్||జన,ఫిబ్ర,మార్చి,ఏప్రి,మే,జూన్,జులై,ఆగ,సెప్టెం,అక్టో,నవం,డిసెం||ఆదివారం,సోమవారం,మంగళవారం,బుధవారం,గురువారం,శుక్రవారం,శనివారం|ఆది,సోమ,మంగళ,బుధ,గురు,శుక్ర,శని||AM|PM
ಜನವರಿ,ಫೆಬ್ರವರಿ,ಮಾರ್ಚ್,ಏಪ್ರಿಲ್,ಮೇ,ಜೂನ್,ಜುಲೈ,ಆಗಸ್ಟ್,ಸೆಪ್ಟೆಂಬರ್,ಅಕ್ಟೋಬರ್,ನವೆಂಬರ್,ಡಿಸೆಂಬರ್||ಜನ,ಫೆಬ್ರ,ಮಾರ್ಚ್,ಏಪ್ರಿ,ಮೇ,ಜೂನ್,ಜುಲೈ,ಆಗ,ಸೆಪ್ಟೆಂ,ಅಕ್ಟೋ,ನವೆಂ,ಡಿಸೆಂ||ಭಾನುವಾರ,ಸೋಮವಾರ,ಮಂಗಳವಾರ,ಬುಧವಾರ,ಗುರುವಾರ,ಶುಕ್ರವಾರ,ಶನಿವಾರ|ಭಾನು,ಸೋಮ,ಮಂಗಳ,ಬುಧ,ಗುರು,ಶುಕ್ರ,ಶನಿ||AM|PM
ജനുവരി,ഫെബ്രുവരി,മാർച്ച്,ഏപ്രിൽ,മേയ്,ജൂൺ,ജൂലൈ,ഓഗസ്റ്റ്,സെപ്റ്റംബർ,ഒക്‌ടോബർ,നവംബർ,ഡിസംബർ||ജനു,ഫെബ്രു,മാർ,ഏപ്രി,മേയ്,ജൂൺ,ജൂലൈ,ഓഗ,സെപ്റ്റം,ഒക്ടോ,നവം,ഡിസം||ഞായറാഴ്‌ച,തിങ്കളാഴ്‌ച,ചൊവ്വാഴ്‌ച,ബുധനാഴ്‌ച,വ്യാഴാഴ്‌ച,വെള്ളിയാഴ്‌ച,ശനിയാഴ്‌ച|ഞായർ,തിങ്കൾ,ചൊവ്വ,ബുധൻ,വ്യാഴം,വെള്ളി,ശനി||AM|PM
জানুৱাৰী,ফেব্ৰুৱাৰী,মাৰ্চ,এপ্ৰিল,মে’,জুন,জুলাই,আগষ্ট,ছেপ্তেম্বৰ,অক্টোবৰ,নৱেম্বৰ,ডিচেম্বৰ||জানু,ফেব্ৰু,মাৰ্চ,এপ্ৰিল,মে’,জুন,জুলাই,আগ,ছেপ্তে,অক্টো,নৱে,ডিচে||দেওবাৰ,সোমবাৰ,মঙ্গলবাৰ,বুধবাৰ,বৃহস্পতিবাৰ,শুক্ৰবাৰ,শনিবাৰ|দেও,সোম,মঙ্গল,বুধ,বৃহ,শুক্ৰ,শনি||পূৰ্বাহ্ন|অপৰাহ্ন
जानेवारी,फेब्रुवारी,मार्च,एप्रिल,मे,जून,जुलै,ऑगस्ट,सप्टेंबर,ऑक्टोबर,नोव्हेंबर,डिसेंबर||जाने,फेब्रु,मार्च,एप्रि,मे,जून,जुलै,ऑग,सप्टें,ऑक्टो,नोव्हें,डिसें||रविवार,सोमवार,मंगळवार,बुधवार,गुरुवार,शुक्रवार,शनिवार|रवि,सोम,मंगळ,बुध,गुरु,शुक्र,शनि||AM|PM
जनवरीमासः,फरवरीमासः,मार्चमासः,अप्रैलमासः,मईमासः,जूनमासः,जुलाईमासः,अगस्तमासः,सितंबरमासः,अक्तूबरमासः,नवंबरमासः,दिसंबरमासः||जनवरी:,फरवरी:,मार्च:,अप्रैल:,मई,जून:,जुलाई:,अगस्त:,सितंबर:,अक्तूबर:,नवंबर:,दिसंबर:||रविवासरः,सोमवासरः,मंगलवासरः,बुधवासरः,गुरुवासर:,शुक्रवासरः,शनिवासरः|रवि,सोम,मंगल,बुध,गुरु,शुक्र,शनि||AM|PM
Нэгдүгээр сар,Хоёрдугаар сар,Гуравдугаар сар,Дөрөвдүгээр сар,Тавдугаар сар,Зургаадугаар сар,Долоодугаар сар,Наймдугаар сар,Есдүгээр сар,Аравдугаар сар,Арван нэгдүгээр сар,Арван хоёрдугаар сар|нэгдүгээр сар,хоёрдугаар сар,гуравдугаар сар,дөрөвдүгээр сар,тавдугаар сар,зургаадугаар сар,долоодугаар сар,наймдугаар сар,есдүгээр сар,аравдугаар сар,арван нэгдүгээр сар,арван хоёрдугаар сар|1-р сар,2-р сар,3-р сар,4-р сар,5-р сар,6-р сар,7-р сар,8-р сар,9-р сар,10-р сар,11-р сар,12-р сар||Ням,Даваа,Мягмар,Лхагва,Пүрэв,Баасан,Бямба|Ня,Да,Мя,Лх,Пү,Ба,Бя||ү.ө.|ү.х.
ཟླ་བ་དང་པོ་,ཟླ་བ་གཉིས་པ་,ཟླ་བ་གསུམ་པ་,ཟླ་བ་བཞི་པ་,ཟླ་བ་ལྔ་པ་,ཟླ་བ་དྲུག་པ་,ཟླ་བ་བདུན་པ་,ཟླ་བ་བརྒྱད་པ་,ཟླ་བ་དགུ་པ་,ཟླ་བ་བཅུ་པ་,ཟླ་བ་བཅུ་གཅིག་པ་,ཟླ་བ་བཅུ་གཉིས་པ་|ཟླ་བ་དང་པོ,ཟླ་བ་གཉིས་པ,ཟླ་བ་གསུམ་པ,ཟླ་བ་བཞི་པ,ཟླ་བ་ལྔ་པ,ཟླ་བ་དྲུག་པ,ཟླ་བ་བདུན་པ,ཟླ་བ་བརྒྱད་པ,ཟླ་བ་དགུ་པ,ཟླ་བ་བཅུ་པ,ཟླ་བ་བཅུ་གཅིག་པ,ཟླ་བ་བཅུ་གཉིས་པ|ཟླ་༡,ཟླ་༢,ཟླ་༣,ཟླ་༤,ཟླ་༥,ཟླ་༦,ཟླ་༧,ཟླ་༨,ཟླ་༩,ཟླ་༡༠,ཟླ་༡༡,ཟླ་༡༢||གཟའ་ཉི་མ་,གཟའ་ཟླ་བ་,གཟའ་མིག་དམར་,གཟའ་ལྷག་པ་,གཟའ་ཕུར་བུ་,གཟའ་པ་སངས་,གཟའ་སྤེན་པ་|ཉི་མ་,ཟླ་བ་,མིག་དམར་,ལྷག་པ་,ཕུར་བུ་,པ་སངས་,སྤེན་པ་||སྔ་དྲོ་|ཕྱི་དྲོ་
Ionawr,Chwefror,Mawrth,Ebrill,Mai,Mehefin,Gorffennaf,Awst,Medi,Hydref,Tachwedd,Rhagfyr||Ion,Chw,Maw,Ebr,Mai,Meh,Gor,Awst,Medi,Hyd,Tach,Rhag||Dydd Sul,Dydd Llun,Dydd Mawrth,Dydd Mercher,Dydd Iau,Dydd Gwener,Dydd Sadwrn|Sul,Llun,Maw,Mer,Iau,Gwe,Sad||AM|PM
មករា,កុម្ភៈ,មីនា,មេសា,ឧសភា,មិថុនា,កក្កដា,សីហា,កញ្ញា,តុលា,វិច្ឆិកា,ធ្នូ||មករា,កុម្ភៈ,មីនា,មេសា,ឧសភា,មិថុនា,កក្កដា,សីហា,កញ្ញា,តុលា,វិច្ឆិកា,ធ្នូ||អាទិត្យ,ចន្ទ,អង្គារ,ពុធ,ព្រហស្បតិ៍,សុក្រ,សៅរ៍|អាទិត្យ,ចន្ទ,អង្គារ,ពុធ,ព្រហ,សុក្រ,សៅរ៍||AM|PM
ມັງກອນ,ກຸມພາ,ມີນາ,ເມສາ,ພຶດສະພາ,ມິຖຸນາ,ກໍລະກົດ,ສິງຫາ,ກັນຍາ,ຕຸລາ,ພະຈິກ,ທັນວາ||ມ.ກ.,ກ.ພ.,ມ.ນ.,ມ.ສ.,ພ.ພ.,ມິ.ຖ.,ກ.ລ.,ສ.ຫ.,ກ.ຍ.,ຕ.ລ.,ພ.ຈ.,ທ.ວ.||ວັນອາທິດ,ວັນຈັນ,ວັນອັງຄານ,ວັນພຸດ,ວັນພະຫັດ,ວັນສຸກ,ວັນເສົາ|ອາທິດ,ຈັນ,ອັງຄານ,ພຸດ,ພະຫັດ,ສຸກ,ເສົາ||ກ່ອນທ່ຽງ|ຫຼັງທ່ຽງ
ဇန်နဝါရီ,ဖေဖော်ဝါရီ,မတ်,ဧပြီ,မေ,ဇွန်,ဇူလိုင်,ဩဂုတ်,စက်တင်ဘာ,အောက်တိုဘာ,နိုဝင်ဘာ,ဒီဇင်ဘာ||ဇန်,ဖေ,မတ်,ဧ,မေ,ဇွန်,ဇူ,ဩ,စက်,အောက်,နို,ဒီ||တနင်္ဂနွေ,တနင်္လာ,အင်္ဂါ,ဗုဒ္ဓဟူး,ကြာသပတေး,သောကြာ,စနေ|တနင်္ဂနွေ,တနင်္လာ,အင်္ဂါ,ဗုဒ္ဓဟူး,ကြာသပတေး,သောကြာ,စနေ||နံနက်|ညနေ
xaneiro,febreiro,marzo,abril,maio,xuño,xullo,agosto,setembro,outubro,novembro,decembro||xan.,feb.,mar.,abr.,maio,xuño,xul.,ago.,set.,out.,nov.,dec.||domingo,luns,martes,mércores,xoves,venres,sábado|dom.,luns,mar.,mér.,xov.,ven.,sáb.||a.m.|p.m.
जानेवारी,फेब्रुवारी,मार्च,एप्रील,मे,जून,जुलय,ऑगस्ट,सप्टेंबर,ऑक्टोबर,नोव्हेंबर,डिसेंबर||जाने,फेब्रु,मार्च,एप्री,मे,जून,जुल,ऑग,सप्टें,ऑक्टो,नोव्हें,डिसे||आयतार,सोमार,मंगळार,बुधवार,बिरेस्तार,शुक्रार,शेनवार|आयतार,सोमार,मंगळार,बुधवार,बिरेस्तार,शुक्रार,शेनवार||AM|PM
জানুৱারি,ফেব্রুৱারি,মার্চ,এপ্রিল,মে,জুন,জুলাই,ওগষ্ট,সেপ্টেম্বর,ওক্টোবর,নবেম্বর,ডিসেম্বর|জনুৱারী,ফেব্রুৱারি,মার্চ,এপ্রিল,মে,জুন,জুলাই,‌ওগষ্ট,সেপ্টেম্বর,ওক্টোবর,নভেম্বর,ডিসেম্বর|জানু,ফেব্রু,মার,এপ্রি,মে,জুন,জুলা,আগ,সেপ্ট,ওক্টো,নভে,ডিসে|জন,ফেব্রুৱারি,মার্চ,এপ্রিল,মে,জুন,জুলাই,ওগ,সেপ্টেম্বর,ওক্টোবর,নভেম্বর,ডিসেম্বর|নোংমাইজিং,নিংথৌকাবা,লৈবাকপোকপা,য়ুমশকৈশা,শগোলশেন,ইরাই,থাংজ|নোংমাইজিং,নিংথৌকাবা,লৈবাকপোকপা,য়ুমশকৈশা,শগোলশেন,ইরাই,থাংজ||নুমাং|PM
जनवरी,फेबरवरी,मार्चु,अप्रेल,मई,जून,जुलाई,आगस्ट,सप्टेंबर,ऑक्टोबर,नवंबर,डिसंबर|जनवरी,फेबरवरी,मार्चु,अप्रेल,मई,जून,जुलाई,आगस्ट,सप्टेंबर,आक्टोबर,नवंबर,डिसंबर|जन,फर,मार्च,अप्रै,मई,जून,जुला,अग,सप्टे,ऑक्टो,नवं,डिसं|जन,फर,मार्च,अप्रै,मई,जून,जु,अग,सप्टे,ऑक्टो,नवं,डिसं|आर्त,सू,मं,बु॒ध,विस,जुम,छंछ|आ,सू,मं,बुध,विस,जु,छंछ||AM|PM
ܟܢܘܢ ܐܚܪܝܐ,ܫܒܛ,ܐܕܪ,ܢܝܣܢ,ܐܝܪ,ܚܙܝܪܢ,ܬܡܘܙ,ܐܒ,ܐܝܠܘܠ,ܬܫܪܝܢ ܩܕܡܝܐ,ܬܫܪܝܢ ܐܚܪܝܐ,ܟܢܘܢ ܩܕܡܝܐ||ܟܢܘܢ ܒ,ܫܒܛ,ܐܕܪ,ܢܝܣܢ,ܐܝܪ,ܚܙܝܪܢ,ܬܡܘܙ,ܐܒ,ܐܝܠܘܠ,ܬܫܪܝܢ ܐ,ܬܫܪܝܢ ܒ,ܟܢܘܢ ܐ||ܚܕܒܫܒܐ,ܬܪܝܢܒܫܒܐ,ܬܠܬܒܫܒܐ,ܐܪܒܥܒܫܒܐ,ܚܡܫܒܫܒܐ,ܥܪܘܒܬܐ,ܫܒܬܐ|ܚܕ,ܬܪܝܢ,ܬܠܬ,ܐܪܒܥ,ܚܡܫ,ܥܪܘ,ܫܒܬܐ||܏ܩܛ‌|܏ܒܛ‌
දුරුතු,නවම්,මැදින්,බක්,වෙසක්,පොසොන්,ඇසළ,නිකිණි,බිනර,වප්,ඉල්,උඳුවප්||දුරුතු,නවම්,මැදින්,බක්,වෙසක්,පොසොන්,ඇසළ,නිකිණි,බිනර,වප්,ඉල්,උඳුවප්||ඉරිදා,සඳුදා,අඟහරුවාදා,බදාදා,බ්‍රහස්පතින්දා,සිකුරාදා,සෙනසුරාදා|ඉරිදා,සඳුදා,අඟහ,බදාදා,බ්‍රහස්,සිකු,සෙන||පෙ.ව.|ප.ව.
ᎤᏃᎸᏔᏅ,ᎧᎦᎵ,ᎠᏅᏱ,ᎧᏬᏂ,ᎠᏂᏍᎬᏘ,ᏕᎭᎷᏱ,ᎫᏰᏉᏂ,ᎦᎶᏂ,ᏚᎵᏍᏗ,ᏚᏂᏅᏗ,ᏅᏓᏕᏆ,ᎥᏍᎩᏱ||ᎤᏃ,ᎧᎦ,ᎠᏅ,ᎧᏬ,ᎠᏂ,ᏕᎭ,ᎫᏰ,ᎦᎶ,ᏚᎵ,ᏚᏂ,ᏅᏓ,ᎥᏍ||ᎤᎾᏙᏓᏆᏍᎬ,ᎤᎾᏙᏓᏉᏅᎯ,ᏔᎵᏁᎢᎦ,ᏦᎢᏁᎢᎦ,ᏅᎩᏁᎢᎦ,ᏧᎾᎩᎶᏍᏗ,ᎤᎾᏙᏓᏈᏕᎾ|ᏆᏍᎬ,ᏉᏅᎯ,ᏔᎵᏁ,ᏦᎢᏁ,ᏅᎩᏁ,ᏧᎾᎩ,ᏈᏕᎾ||ᏌᎾᎴ|ᏒᎯᏱᎢ
January,February,March,April,May,June,July,August,September,October,November,December||Jan,Feb,Mar,Apr,May,Jun,Jul,Aug,Sep,Oct,Nov,Dec||Sunday,Monday,Tuesday,Wednesday,Thursday,Friday,Saturday|Sun,Mon,Tue,Wed,Thu,Fri,Sat||a.m.|p.m.
ጃንዋሪ,ፌብሩዋሪ,ማርች,ኤፕሪል,ሜይ,ጁን,ጁላይ,ኦገስት,ሴፕቴምበር,ኦክቶበር,ኖቬምበር,ዲሴምበር||ጃን,ፌብ,ማርች,ኤፕሪ,ሜይ,ጁን,ጁላይ,ኦገስ,ሴፕቴ,ኦክቶ,ኖቬም,ዲሴም||እሑድ,ሰኞ,ማክሰኞ,ረቡዕ,ሐሙስ,ዓርብ,ቅዳሜ|እሑድ,ሰኞ,ማክሰ,ረቡዕ,ሐሙስ,ዓርብ,ቅዳሜ||ጥዋት|ከሰዓት
Yennayer,Yebrayer,Mars,Ibrir,Mayyu,Yunyu,Yulyuz,Ɣuct,Cutanbir,Kṭuber,Nwanbir,Dujanbir||Yen,Yeb,Mar,Ibr,May,Yun,Yul,Ɣuc,Cut,Kṭu,Nwa,Duj||Asamas,Aynas,Asinas,Akras,Akwas,Asimwas,Asiḍyas|Asa,Ayn,Asn,Akr,Akw,Asm,Asḍ||Zdat~azal|Ḍeffir~aza
جنؤری,فرؤری,مارٕچ,اپریل,مئی,جوٗن,جوٗلایی,اگست,ستمبر,اکتوٗبر,نومبر,دسمبر|جنؤری,فرؤری,مارٕچ,اپریل,مئی,جوٗن,جُلَے,اگست,ستمبر,اکتوٗبر,نومبر,دَسَمبَر|جنؤری,فرؤری,مارٕچ,اپریل,مئی,جوٗن,جوٗلایی,اگست,ستمبر,اکتوٗبر,نومبر,دسمبر|جنؤری,فرؤری,مارٕچ,اپریل,مئی,جوٗن,جُلَے,اگست,ستمبر,اکتوٗبر,نومبر,دسمبر|اَتھوار,ژٔندرٕروار,بۆموار,بودوار,برؠسوار,جُمہ,بٹوار|آتھوار,ژٔندٕروار,بۆموار,بودوار,برؠسوار,جُمہ,بٹوار||AM|PM
जनवरी,फेब्रुअरी,मार्च,अप्रिल,मे,जुन,जुलाई,अगस्ट,सेप्टेम्बर,अक्टोबर,नोभेम्बर,डिसेम्बर||जनवरी,फेब्रुअरी,मार्च,अप्रिल,मे,जुन,जुलाई,अगस्ट,सेप्टेम्बर,अक्टोबर,नोभेम्बर,डिसेम्बर||आइतबार,सोमबार,मङ्गलबार,बुधबार,बिहिबार,शुक्रबार,शनिबार|आइत,सोम,मङ्गल,बुध,बिहि,शुक्र,शनि||पूर्वाह्न|अपराह्न
Jannewaris,Febrewaris,Maart,April,Maaie,Juny,July,Augustus,Septimber,Oktober,Novimber,Desimber||Jan,Feb,Mrt,Apr,Mai,Jun,Jul,Aug,Sep,Okt,Nov,Des||snein,moandei,tiisdei,woansdei,tongersdei,freed,sneon|si,mo,ti,wo,to,fr,so||AM|PM
جنوري,فېبروري,مارچ,اپریل,مۍ,جون,جولای,اګست,سپتمبر,اکتوبر,نومبر,دسمبر|جنوري,فبروري,مارچ,اپریل,مۍ,جون,جولای,اګست,سېپتمبر,اکتوبر,نومبر,دسمبر|جنوري,فبروري,مارچ,اپریل,مۍ,جون,جولای,اګست,سپتمبر,اکتوبر,نومبر,دسمبر|جنوري,فبروري,مارچ,اپریل,مۍ,جون,جولای,اګست,سېپتمبر,اکتوبر,نومبر,دسمبر|يونۍ,دونۍ,درېنۍ,څلرنۍ,پينځنۍ,جمعه,اونۍ|يونۍ,دونۍ,درېنۍ,څلرنۍ,پينځنۍ,جمعه,اونۍ||غ.م.|غ.و.
Enero,Pebrero,Marso,Abril,Mayo,Hunyo,Hulyo,Agosto,Setyembre,Oktubre,Nobyembre,Disyembre||Ene,Peb,Mar,Abr,May,Hun,Hul,Ago,Set,Okt,Nob,Dis||Linggo,Lunes,Martes,Miyerkules,Huwebes,Biyernes,Sabado|Lin,Lun,Mar,Miy,Huw,Biy,Sab||AM|PM
siilo,colte,mbooy,seeɗto,duujal,korse,morso,juko,siilto,yarkomaa,jolal,bowte||sii,col,mbo,see,duu,kor,mor,juk,slt,yar,jol,bow||dewo,aaɓnde,mawbaare,njeslaare,naasaande,mawnde,hoore-biir|dew,aaɓ,maw,nje,naa,mwd,hbi||subaka|kikiiɗe
Janairu,Faburairu,Maris,Afirilu,Mayu,Yuni,Yuli,Agusta,Satumba,Oktoba,Nuwamba,Disamba||Jan,Fab,Mar,Afi,May,Yun,Yul,Agu,Sat,Okt,Nuw,Dis||Lahadi,Litinin,Talata,Laraba,Alhamis,Jummaʼa,Asabar|Lah,Lit,Tal,Lar,Alh,Jum,Asa||SF|YM
Oṣù Ṣẹ́rẹ́,Oṣù Èrèlè,Oṣù Ẹrẹ̀nà,Oṣù Ìgbé,Oṣù Ẹ̀bibi,Oṣù Òkúdu,Oṣù Agẹmọ,Oṣù Ògún,Oṣù Owewe,Oṣù Ọ̀wàrà,Oṣù Bélú,Oṣù Ọ̀pẹ̀||Oṣù Ṣẹ́rẹ́,Oṣù Èrèlè,Oṣù Ẹrẹ̀nà,Oṣù Ìgbé,Oṣù Ẹ̀bibi,Oṣù Òkúdu,Oṣù Agẹmọ,Oṣù Ògún,Oṣù Owewe,Oṣù Ọ̀wàrà,Oṣù Bélú,Oṣù Ọ̀pẹ̀||Àìkú,Ajé,Ìsẹ́gun,Ọjọ́rú,Ọjọ́bọ,Ẹtì,Àbámẹ́ta|Àìkú,Ajé,Ìsẹ́gun,Ọjọ́rú,Ọjọ́bọ,Ẹtì,Àbámẹ́ta||Àárọ̀|Ọ̀sán
Enero,Febrero,Marzo,Abril,Mayo,Junio,Julio,Agosto,Setiembre,Octubre,Noviembre,Diciembre||Ene,Feb,Mar,Abr,May,Jun,Jul,Ago,Set,Oct,Nov,Dic||Domingo,Lunes,Martes,Miércoles,Jueves,Viernes,Sábado|Dom,Lun,Mar,Mié,Jue,Vie,Sab||a.m.|p.m.
Janeware,Febereware,Matšhe,Aporele,Mei,June,Julae,Agosetose,Setemere,Oktobore,Nofemere,Disemere||Jan,Feb,Mat,Apo,Mei,Jun,Jul,Ago,Sep,Okt,Nof,Dis||Lamorena,Mošupologo,Labobedi,Laboraro,Labone,Labohlano,Mokibelo|Lam,Mos,Bed,Rar,Ne,Hla,Mok||AM|PM
ғинуар,февраль,март,апрель,май,июнь,июль,август,сентябрь,октябрь,ноябрь,декабрь||ғин.,фев.,мар.,апр.,май,июн.,июл.,авг.,сент.,окт.,нояб.,дек.||йәкшәмбе,дүшәмбе,шишәмбе,шаршамбы,кесаҙна,йома,шәмбе|йәк.,дүш.,шиш.,шар.,кес.,йом.,шәм.||AM|PM
Januar,Februar,Mäerz,Abrëll,Mee,Juni,Juli,August,September,Oktober,November,Dezember||Jan,Feb,Mäe,Abr,Mee,Jun,Jul,Aug,Sep,Okt,Nov,Dez||Sonndeg,Méindeg,Dënschdeg,Mëttwoch,Donneschdeg,Freideg,Samschdeg|Son,Méi,Dën,Mët,Don,Fre,Sam||moies|nomëttes
januaari,februaari,marsi,apriili,maaji,juuni,juuli,aggusti,septembari,oktobari,novembari,decembari|januaarip,februaarip,marsip,apriilip,maajip,juunip,juulip,aggustip,septembarip,oktobarip,novembarip,decembarip|jan,febr,mar,apr,maj,jun,jul,aug,sept,okt,nov,dec||sapaat,ataasinngorneq,marlunngorneq,pingasunngorneq,sisamanngorneq,tallimanngorneq,arfininngorneq|sap,ata,mar,pin,sis,tal,arf||AM|PM
Jenụwarị,Febrụwarị,Maachị,Epreel,Mee,Jun,Julaị,Ọgọọst,Septemba,Ọktoba,Novemba,Disemba||Jen,Feb,Maa,Epr,Mee,Juu,Jul,Ọgọ,Sep,Ọkt,Nov,Dis||Sọndee,Mọnde,Tiuzdee,Wenezdee,Tọọzdee,Fraịdee,Satọdee|Sọn,Mọn,Tiu,Wen,Tọọ,Fraị,Sat||N’ụtụtụ|N’abalị
Amajjii,Guraandhala,Bitootessa,Eebila,Caamsaa,Waxabajjii,Adoolessa,Hagayya,Fulbaana,Onkoloolessa,Sadaasa,Mudde||Ama,Gur,Bitootessa,Elb,Cam,Wax,Ado,Hag,Ful,Onk,Sadaasa,Mud||Dilbata,Wiixata,Kibxata,Roobii,Kamisa,Jimaata,Sanbata|Dil,Wix,Kib,Rob,Kam,Jim,San||WD|WB
ጥሪ,ለካቲት,መጋቢት,ሚያዝያ,ጉንበት,ሰነ,ሓምለ,ነሓሰ,መስከረም,ጥቅምቲ,ሕዳር,ታሕሳስ||ጥሪ,ለካ,መጋ,ሚያ,ግን,ሰነ,ሓም,ነሓ,መስ,ጥቅ,ሕዳ,ታሕ||ሰንበት,ሰኑይ,ሰሉስ,ረቡዕ,ሓሙስ,ዓርቢ,ቀዳም|ሰን,ሰኑ,ሰሉ,ረቡ,ሓሙ,ዓር,ቀዳ||ቅ.ቀ.|ድ.ቀ.
Ianuali,Pepeluali,Malaki,ʻApelila,Mei,Iune,Iulai,ʻAukake,Kepakemapa,ʻOkakopa,Nowemapa,Kekemapa||Ian.,Pep.,Mal.,ʻAp.,Mei,Iun.,Iul.,ʻAu.,Kep.,ʻOk.,Now.,Kek.||Lāpule,Poʻakahi,Poʻalua,Poʻakolu,Poʻahā,Poʻalima,Poʻaono|LP,P1,P2,P3,P4,P5,P6||AM|PM
Jannaayo,Febraayo,Maarso,Abriil,Maayo,Juun,Luulyo,Ogosto,Sebteembar,Oktoobar,Noofeembar,Diseembar|Janaayo,Febraayo,Maarso,Abriil,Maayo,Juun,Luulyo,Agosto,Sebtembar,Oktoobar,Noofeembar,Diseembar|Jan,Feb,Mar,Abr,May,Jun,Lul,Ogs,Seb,Okt,Nof,Dis||Axad,Isniin,Talaado,Arbaco,Khamiis,Jimco,Sabti|Axd,Isn,Tldo,Arbc,Khms,Jmc,Sbti||GH|GD
ꋍꆪ,ꑍꆪ,ꌕꆪ,ꇖꆪ,ꉬꆪ,ꃘꆪ,ꏃꆪ,ꉆꆪ,ꈬꆪ,ꊰꆪ,ꊯꊪꆪ,ꊰꑋꆪ||ꋍꆪ,ꑍꆪ,ꌕꆪ,ꇖꆪ,ꉬꆪ,ꃘꆪ,ꏃꆪ,ꉆꆪ,ꈬꆪ,ꊰꆪ,ꊯꊪꆪ,ꊰꑋꆪ||ꑬꆏꑍ,ꆏꊂꋍ,ꆏꊂꑍ,ꆏꊂꌕ,ꆏꊂꇖ,ꆏꊂꉬ,ꆏꊂꃘ|ꑬꆏ,ꆏꋍ,ꆏꑍ,ꆏꌕ,ꆏꇖ,ꆏꉬ,ꆏꃘ||ꎸꄑ|ꁯꋒ
enero,febrero,marzo,abril,mayo,junio,julio,agosto,septiembre,octubre,noviembre,diciembre||ene.,feb.,mar.,abr.,may.,jun.,jul.,ago.,sept.,oct.,nov.,dic.||domingo,lunes,martes,miércoles,jueves,viernes,sábado|dom,lun,mar,mié,jue,vie,sáb||a.~m.|p.~m.
Genver,Cʼhwevrer,Meurzh,Ebrel,Mae,Mezheven,Gouere,Eost,Gwengolo,Here,Du,Kerzu||Gen.,Cʼhwe.,Meur.,Ebr.,Mae,Mezh.,Goue.,Eost,Gwen.,Here,Du,Kzu.||Sul,Lun,Meurzh,Mercʼher,Yaou,Gwener,Sadorn|Sul,Lun,Meu.,Mer.,Yaou,Gwe.,Sad.||A.M.|G.M.
يانۋار,فېۋرال,مارت,ئاپرېل,ماي,ئىيۇن,ئىيۇل,ئاۋغۇست,سېنتەبىر,ئۆكتەبىر,نويابىر,دېكابىر||يانۋار,فېۋرال,مارت,ئاپرېل,ماي,ئىيۇن,ئىيۇل,ئاۋغۇست,سېنتەبىر,ئۆكتەبىر,نويابىر,دېكابىر||يەكشەنبە,دۈشەنبە,سەيشەنبە,چارشەنبە,پەيشەنبە,جۈمە,شەنبە|يە,دۈ,سە,چا,پە,جۈ,شە||چ.ب|چ.ك
Hānuere,Pēpuere,Māehe,Āperira,Mei,Hune,Hūrae,Ākuhata,Hepetema,Oketopa,Noema,Tīhema|Hānuere,Pēpuere,Māehe,Āpereira,Mei,Hune,Hūrae,Ākuhata,Hepetema,Oketopa,Noema,Tīhema|Hān,Pēp,Māe,Āpe,Mei,Hun,Hūr,Āku,Hep,Oke,Noe,Tīh||Rātapu,Mane,Tūrei,Wenerei,Tāite,Paraire,Rāhoroi|Rāt,Man,Tūr,Wen,Tāi,Par,Rāh||AM|PM
de genièr,de febrièr,de març,d’abril,de mai,de junh,de julhet,d’agost,de setembre,d’octòbre,de novembre,de decembre||de genièr,de febrièr,de març,d’abril,de mai,de junh,de julhet,d’agost,de setembre,d’octòbre,de novembre,de decembre||dimenge,diluns,dimars,dimècres,dijòus,divendres,dissabte|dimenge,diluns,dimars,dimècres,dijòus,divendres,dissabte||AM|PM
Januar,Februar,März,April,Mai,Juni,Juli,Auguscht,Septämber,Oktoober,Novämber,Dezämber||Jan,Feb,Mär,Apr,Mai,Jun,Jul,Aug,Sep,Okt,Nov,Dez||Sunntig,Määntig,Ziischtig,Mittwuch,Dunschtig,Friitig,Samschtig|Su.,Mä.,Zi.,Mi.,Du.,Fr.,Sa.||vorm.|nam.
тохсунньу,олунньу,кулун тутар,муус устар,ыам ыйа,бэс ыйа,от ыйа,атырдьых ыйа,балаҕан ыйа,алтынньы,сэтинньи,ахсынньы|Тохсунньу,Олунньу,Кулун тутар,Муус устар,Ыам ыйын,Бэс ыйын,От ыйын,Атырдьых ыйын,Балаҕан ыйын,Алтынньы,Сэтинньи,ахсынньы|Тохс,Олун,Клн,Мсу,Ыам,Бэс,Отй,Атр,Блҕ,Алт,Сэт,Ахс||баскыһыанньа,бэнидиэнньик,оптуорунньук,сэрэдэ,чэппиэр,Бээтиҥсэ,субуота|бс,бн,оп,сэ,чп,бэ,сб||ЭИ|ЭК
Mutarama,Gashyantare,Werurwe,Mata,Gicurasi,Kamena,Nyakanga,Kanama,Nzeri,Ukwakira,Ugushyingo,Ukuboza||Mut.,Gas.,Wer.,Mat.,Gic.,Kam.,Nya.,Kan.,Nze.,Ukw.,Ugu.,Uku.||Ku cyumweru,Kuwa mbere,Kuwa kabiri,Kuwa gatatu,Kuwa kane,Kuwa gatanu,Kuwa gatandatu|Cyu.,Mbe.,Kab.,Gtu.,Kan.,Gnu.,Gnd.||AM|PM
Samwiyee,Fewriyee,Mars,Awril,Mee,Suwe,Sulet,Ut,Sàttumbar,Oktoobar,Nowàmbar,Desàmbar||Sam,Few,Mar,Awr,Mee,Suw,Sul,Ut,Sàt,Okt,Now,Des||Dibéer,Altine,Talaata,Àlarba,Alxamis,Àjjuma,Aseer|Dib,Alt,Tal,Àla,Alx,Àjj,Ase||Sub|Ngo
جنوری,فبروری,مارچ,اپریل,می,جون,جولای,اگست,سپتمبر,اکتوبر,نومبر,دسمبر||جنوری,فبروری,مارچ,اپریل,می,جون,جولای,اگست,سپتمبر,اکتوبر,نومبر,دسمبر||یکشنبه,دوشنبه,سه‌شنبه,چهارشنبه,پنجشنبه,جمعه,شنبه|یکشنبه,دوشنبه,سه‌شنبه,چهارشنبه,پنجشنبه,جمعه,شنبه||ق.ظ.|ب.ظ.
Am Faoilleach,An Gearran,Am Màrt,An Giblean,An Cèitean,An t-Ògmhios,An t-Iuchar,An Lùnastal,An t-Sultain,An Dàmhair,An t-Samhain,An Dùbhlachd|dhen Fhaoilleach,dhen Ghearran,dhen Mhàrt,dhen Ghiblean,dhen Chèitean,dhen Ògmhios,dhen Iuchar,dhen Lùnastal,dhen t-Sultain,dhen Dàmhair,dhen t-Samhain,dhen Dùbhlachd|Faoi,Gearr,Màrt,Gibl,Cèit,Ògmh,Iuch,Lùna,Sult,Dàmh,Samh,Dùbh||DiDòmhnaich,DiLuain,DiMàirt,DiCiadain,DiarDaoin,DihAoine,DiSathairne|DiD,DiL,DiM,DiC,Dia,Dih,DiS||m|f
كانون الثاني,شباط,آذار,نيسان,أيار,حزيران,تموز,آب,أيلول,تشرين الأول,تشرين الثاني,كانون الأول||كانون الثاني,شباط,آذار,نيسان,أيار,حزيران,تموز,آب,أيلول,تشرين الأول,تشرين الثاني,كانون الأول||الأحد,الاثنين,الثلاثاء,الأربعاء,الخميس,الجمعة,السبت|الأحد,الاثنين,الثلاثاء,الأربعاء,الخميس,الجمعة,السبت||ص|م
一月,二月,三月,四月,五月,六月,七月,八月,九月,十月,十一月,十二月||1月,2月,3月,4月,5月,6月,7月,8月,9月,10月,11月,12月||星期日,星期一,星期二,星期三,星期四,星期五,星期六|周日,周一,周二,周三,周四,周五,周六|日,一,二,三,四,五,六|上午|下午
enero,febrero,marzo,abril,mayo,junio,julio,agosto,septiembre,octubre,noviembre,diciembre||ene,feb,mar,abr,may,jun,jul,ago,sep,oct,nov,dic||domingo,lunes,martes,miércoles,jueves,viernes,sábado|dom,lun,mar,mié,jue,vie,sáb||a.m.|p.m.
januar,februar,mars,april,mai,juni,juli,august,september,oktober,november,desember||jan,feb,mar,apr,mai,jun,jul,aug,sep,okt,nov,des||søndag,måndag,tysdag,onsdag,torsdag,fredag,laurdag|søn,mån,tys,ons,tor,fre,lau||f.m.|e.m.
janeiro,fevereiro,março,abril,maio,junho,julho,agosto,setembro,outubro,novembro,dezembro||jan.,fev.,mar.,abr.,mai.,jun.,jul.,ago.,set.,out.,nov.,dez.||domingo,segunda-feira,terça-feira,quarta-feira,quinta-feira,sexta-feira,sábado|domingo,segunda,terça,quarta,quinta,sexta,sábado||a.m.|p.m.
ianuarie,februarie,martie,aprilie,mai,iunie,iulie,august,septembrie,octombrie,noiembrie,decembrie||ian.,feb.,mar.,apr.,mai,iun.,iul.,aug.,sept.,oct.,nov.,dec.||duminică,luni,marți,miercuri,joi,vineri,sâmbătă|Dum,Lun,Mar,Mie,Joi,Vin,Sâm||a.m.|p.m.
januar,februar,mart,april,maj,jun,jul,avgust,septembar,oktobar,novembar,decembar||jan,feb,mar,apr,maj,jun,jul,avg,sep,okt,nov,dec||nedelja,ponedeljak,utorak,sreda,četvrtak,petak,subota|ned,pon,uto,sre,čet,pet,sub||AM|PM
Јанвар,Феврал,Март,Апрел,Май,Ијун,Ијул,Август,Сентјабр,Октјабр,Нојабр,Декабр|јанвар,феврал,март,апрел,май,ијун,ијул,август,сентјабр,октјабр,нојабр,декабр|јан,фев,мар,апр,май,ијн,ијл,авг,сен,окт,ној,дек||базар,базар ертәси,чәршәнбә ахшамы,чәршәнбә,ҹүмә ахшамы,ҹүмә,шәнбә|Б.,Б.Е.,Ч.А.,Ч.,Ҹ.А.,Ҹ.,Ш.||АМ|ПМ
januar,februar,měrc,apryl,maj,junij,julij,awgust,september,oktober,nowember,december|januara,februara,měrca,apryla,maja,junija,julija,awgusta,septembra,oktobra,nowembra,decembra|jan,feb,měr,apr,maj,jun,jul,awg,sep,okt,now,dec|jan.,feb.,měr.,apr.,maj.,jun.,jul.,awg.,sep.,okt.,now.,dec.|njeźela,pónjeźele,wałtora,srjoda,stwórtk,pětk,sobota|nje,pón,wał,srj,stw,pět,sob||dop.|wótp.
Eanáir,Feabhra,Márta,Aibreán,Bealtaine,Meitheamh,Iúil,Lúnasa,Meán Fómhair,Deireadh Fómhair,Samhain,Nollaig||Ean,Feabh,Márta,Aib,Beal,Meith,Iúil,Lún,MFómh,DFómh,Samh,Noll||Dé Domhnaigh,Dé Luain,Dé Máirt,Dé Céadaoin,Déardaoin,Dé hAoine,Dé Sathairn|Domh,Luan,Máirt,Céad,Déar,Aoine,Sath||r.n.|i.n.
январ,феврал,март,апрел,май,июн,июл,август,сентябр,октябр,ноябр,декабр||янв,фев,мар,апр,май,июн,июл,авг,сен,окт,ноя,дек||якшанба,душанба,сешанба,чоршанба,пайшанба,жума,шанба|якш,душ,сеш,чор,пай,жум,шан||ТО|ТК
জানুয়ারি,ফেব্রুয়ারি,মার্চ,এপ্রিল,মে,জুন,জুলাই,আগস্ট,সেপ্টেম্বর,অক্টোবর,নভেম্বর,ডিসেম্বর||জানু,ফেব,মার্চ,এপ্রিল,মে,জুন,জুলাই,আগস্ট,সেপ্ট,অক্টো,নভেম্বর,ডিসে||রবিবার,সোমবার,মঙ্গলবার,বুধবার,বৃহস্পতিবার,শুক্রবার,শনিবার|রবি,সোম,মঙ্গল,বুধ,বৃহস্পতি,শুক্র,শনি||AM|PM
جنوری,فروری,مارچ,اپریل,مئ,جون,جولائی,اگست,ستمبر,اکتوبر,نومبر,دسمبر||جنوری,فروری,مارچ,اپریل,مئ,جون,جولائی,اگست,ستمبر,اکتوبر,نومبر,دسمبر||اتوار,پیر,منگل,بُدھ,جمعرات,جمعہ,ہفتہ|اتوار,پیر,منگل,بُدھ,جمعرات,جمعہ,ہفتہ||AM|PM
جنوري,فيبروري,مارچ,اپريل,مئي,جون,جولاءِ,آگسٽ,سيپٽمبر,آڪٽوبر,نومبر,ڊسمبر||جنوري,فيبروري,مارچ,اپريل,مئي,جون,جولاءِ,آگسٽ,سيپٽمبر,آڪٽوبر,نومبر,ڊسمبر||آچر,سومر,اڱارو,اربع,خميس,جمعو,ڇنڇر|آچر,سومر,اڱارو,اربع,خميس,جمعو,ڇنڇر||صبح|شام
जनवरी,फ़रवरी,मार्च,अप्रैल,मई,जून,जुलाई,अगस्त,सतुंबर,अकतुम्बर,नवूमबर,दसूमबर|जनवरी,फ़रवरी,मार्च,अप्रैल,मई,जून,जुलाई,अगस्त,सतमबर,अक्तूबर,नवमबर,दसमबर|जनवरी,फ़रवरी,मार्च,अप्रैल,मई,जून,जुलाई,अगस्त,सतुंबर,अकतुम्बर,नवूमबर,दसमबर|जनवरी,फ़रवरी,मार्च,अप्रैल,मई,जून,जुलाई,अगस्त,सतुंबर,अक्तूबर,नवूमबर,दसमबर|आथवार,चंदिरवार,बुवार,बोदवार,ब्रेसवार,जुम्मा,बटवार|आथवार,चंदिरवार,बुवार,बोदवार,ब्रेसवार,जुम्मा,बटवार||AM|PM
Jänner,Februar,März,April,Mai,Juni,Juli,August,September,Oktober,November,Dezember||Jän,Feb,Mär,Apr,Mai,Jun,Jul,Aug,Sep,Okt,Nov,Dez||Sonntag,Montag,Dienstag,Mittwoch,Donnerstag,Freitag,Samstag|So,Mo,Di,Mi,Do,Fr,Sa||AM|PM
janvier,février,mars,avril,mai,juin,juillet,août,septembre,octobre,novembre,décembre||janv.,févr.,mars,avr.,mai,juin,juill.,août,sept.,oct.,nov.,déc.||dimanche,lundi,mardi,mercredi,jeudi,vendredi,samedi|dim.,lun.,mar.,mer.,jeu.,ven.,sam.||a.m.|p.m.
јануар,фебруар,март,април,мај,јун,јул,август,септембар,октобар,новембар,децембар||јан,феб,мар,апр,мај,јун,јул,авг,сеп,окт,нов,дец||недеља,понедељак,уторак,среда,четвртак,петак,субота|нед,пон,уто,сре,чет,пет,суб||AM|PM
ođđajagemánnu,guovvamánnu,njukčamánnu,cuoŋománnu,miessemánnu,geassemánnu,suoidnemánnu,borgemánnu,čakčamánnu,golggotmánnu,skábmamánnu,juovlamánnu||ođđj,guov,njuk,cuoŋ,mies,geas,suoi,borg,čakč,golg,skáb,juov||sotnabeaivi,mánnodat,disdat,gaskavahkku,duorastat,bearjadat,lávvordat|so,má,di,ga,du,be,lá||ib|eb
སྤྱི་ཟླ་དངཔ་,སྤྱི་ཟླ་གཉིས་པ་,སྤྱི་ཟླ་གསུམ་པ་,སྤྱི་ཟླ་བཞི་པ,སྤྱི་ཟླ་ལྔ་པ་,སྤྱི་ཟླ་དྲུག་པ,སྤྱི་ཟླ་བདུན་པ་,སྤྱི་ཟླ་བརྒྱད་པ་,སྤྱི་ཟླ་དགུ་པ་,སྤྱི་ཟླ་བཅུ་པ་,སྤྱི་ཟླ་བཅུ་གཅིག་པ་,སྤྱི་ཟླ་བཅུ་གཉིས་པ་|ཟླ་དངཔ་,ཟླ་གཉིས་པ་,ཟླ་གསུམ་པ་,ཟླ་བཞི་པ་,ཟླ་ལྔ་པ་,ཟླ་དྲུག་པ,ཟླ་བདུན་པ་,ཟླ་བརྒྱད་པ་,ཟླ་དགུ་པ་,ཟླ་བཅུ་པ་,ཟླ་བཅུ་གཅིག་པ་,ཟླ་བཅུ་གཉིས་པ་|ཟླ་༡,ཟླ་༢,ཟླ་༣,ཟླ་༤,ཟླ་༥,ཟླ་༦,ཟླ་༧,ཟླ་༨,ཟླ་༩,ཟླ་༡༠,ཟླ་༡༡,ཟླ་༡༢||གཟའ་ཟླ་བ་,གཟའ་མིག་དམར་,གཟའ་ལྷག་པ་,གཟའ་ཕུར་བུ་,གཟའ་པ་སངས་,གཟའ་སྤེན་པ་,གཟའ་ཉི་མ་|ཟླ་,མིར་,ལྷག་,ཕུར་,སངས་,སྤེན་,ཉི་||སྔ་ཆ་|ཕྱི་ཆ་
1月,2月,3月,4月,5月,6月,7月,8月,9月,10月,11月,12月||1月,2月,3月,4月,5月,6月,7月,8月,9月,10月,11月,12月||星期日,星期一,星期二,星期三,星期四,星期五,星期六|周日,周一,周二,周三,周四,周五,周六|日,一,二,三,四,五,六|上午|下午
جانفي,فيفري,مارس,أفريل,ماي,جوان,جويلية,أوت,سبتمبر,أكتوبر,نوفمبر,ديسمبر||جانفي,فيفري,مارس,أفريل,ماي,جوان,جويلية,أوت,سبتمبر,أكتوبر,نوفمبر,ديسمبر||الأحد,الاثنين,الثلاثاء,الأربعاء,الخميس,الجمعة,السبت|الأحد,الاثنين,الثلاثاء,الأربعاء,الخميس,الجمعة,السبت||ص|م
januar,februar,mart,april,maj,juni,juli,august,septembar,oktobar,novembar,decembar||jan,feb,mar,apr,maj,jun,jul,aug,sep,okt,nov,dec||nedjelja,ponedjeljak,utorak,srijeda,četvrtak,petak,subota|ned,pon,uto,sri,čet,pet,sub||a.~m.|p.~m.
يناير,فبراير,مارس,أبريل,ماي,يونيو,يوليوز,غشت,شتنبر,أكتوبر,نونبر,دجنبر||يناير,فبراير,مارس,أبريل,ماي,يونيو,يوليوز,غشت,شتنبر,أكتوبر,نونبر,دجنبر||الأحد,الاثنين,الثلاثاء,الأربعاء,الخميس,الجمعة,السبت|الأحد,الاثنين,الثلاثاء,الأربعاء,الخميس,الجمعة,السبت||ص|م
januar,februar,mart,april,maj,jun,jul,avgust,septembar,oktobar,novembar,decembar||jan,feb,mar,apr,maj,jun,jul,avg,sep,okt,nov,dec||nedjelja,ponedjeljak,utorak,srijeda,četvrtak,petak,subota|ned,pon,uto,sri,čet,pet,sub||prije~podne|po~podne
јануар,фебруар,март,април,мај,јун,јул,август,септембар,октобар,новембар,децембар||јан,феб,мар,апр,мај,јун,јул,авг,сеп,окт,нов,дец||недјеља,понедјељак,уторак,сриједа,четвртак,петак,субота|нед,пон,уто,сри,чет,пет,суб||прије~подне|по~подне
јануар,фебруар,март,април,мај,јуни,јули,аугуст,септембар,октобар,новембар,децембар||јан,феб,мар,апр,мај,јун,јул,ауг,сеп,окт,нов,дец||недјеља,понедјељак,уторак,сриједа,четвртак,петак,субота|нед,пон,уто,сри,чет,пет,суб||пре~подне|поподне
uđđâivemáánu,kuovâmáánu,njuhčâmáánu,cuáŋuimáánu,vyesimáánu,kesimáánu,syeinimáánu,porgemáánu,čohčâmáánu,roovvâdmáánu,skammâmáánu,juovlâmáánu||uđiv,kuovâ,njuhčâ,cuáŋui,vyesi,kesi,syeini,porge,čohčâ,roovvâd,skammâ,juovlâ||pasepeivi,vuossargâ,majebargâ,koskokko,tuorâstâh,vástuppeivi,lávurdâh|pas,vuo,maj,kos,tuo,vás,láv||ip.|ep.
Enero,Febrero,Marzo,Abril,Mayo,Junio,Julio,Agosto,Setiembre,Octubre,Noviembre,Diciembre|enero,febrero,marzo,abril,mayo,junio,julio,agosto,setiembre,octubre,noviembre,diciembre|Ene.,Feb.,Mar.,Abr.,May.,Jun.,Jul.,Ago.,Set.,Oct.,Nov.,Dic.|ene.,feb.,mar.,abr.,may.,jun.,jul.,ago.,set.,oct.,nov.,dic.|domingo,lunes,martes,miércoles,jueves,viernes,sábado|dom,lun,mar,mié,jue,vie,sáb||a.~m.|p.~m.
janvier,février,mars,avril,mai,juin,juillet,août,septembre,octobre,novembre,décembre||jan.,fév.,mar.,avr.,mai,jui.,juil.,août,sept.,oct.,nov.,déc.||dimanche,lundi,mardi,mercredi,jeudi,vendredi,samedi|dim.,lun.,mar.,mer.,jeu.,ven.,sam.||AM|PM
enero,febrero,marzo,abril,mayo,junio,julio,agosto,septiembre,octubre,noviembre,diciembre||ene,feb,mar,abr,may,jun,jul,ago,sept,oct,nov,dic||domingo,lunes,martes,miércoles,jueves,viernes,sábado|dom,lun,mar,mié,jue,vie,sáb||a.m.|p.m.`

/**
 * Formats of all locales. Each line contains the locale id, language tag, index of the line in `nameLines`, currency
 * symbol, currency pattern, decimal separator, group separator, group sizes, field order of the short date, date
 * separator, long date code and time code. `~` is a no-break space.
 */
export const localeLines = `
1025|ar-SA|0|ر.س.|8|.|,|3|025|/|dddd"، "d mmmm yyyy|h:mm:ss AM/PM
1026|bg-BG|1|€|8|,|~|3|035|.|dddd, d mmmm yyyy" г."|h:mm:ss
1027|ca-ES|2|€|8|,|.|3|025|/|dddd, d mmmm" del "yyyy|h:mm:ss
1028|zh-TW|3|$|0|.|,|3|520|/|yyyy"年"m"月"d"日 "dddd|AM/PMh:mm:ss
1029|cs-CZ|4|Kč|8|,|~|3|135|.|dddd d. mmmm yyyy|h:mm:ss
1030|da-DK|5|kr.|8|,|.|3|135|.|dddd" den "d. mmmm yyyy|hh.mm.ss
1031|de-DE|6|€|8|,|.|3|135|.|dddd, d. mmmm yyyy|hh:mm:ss
1032|el-GR|7|€|8|,|.|3|025|/|dddd d mmmm yyyy|h:mm:ss AM/PM
1033|en-US|8|$|0|.|,|3|205|/|dddd, mmmm d, yyyy|h:mm:ss AM/PM
1034|es-ES|9|€|8|,|.|3|025|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss
1035|fi-FI|10|€|8|,|~|3|025|.|dddd d. mmmm yyyy|h.mm.ss
1036|fr-FR|11|€|8|,|~|3|135|/|dddd d mmmm yyyy|hh:mm:ss
1037|he-IL|12|₪|8|.|,|3|025|.|dddd, d" ב"mmmm yyyy|h:mm:ss
1038|hu-HU|13|Ft|8|,|~|3|531|. |yyyy. mmmm d., dddd|h:mm:ss
1039|is-IS|14|kr.|8|,|.|3|025|.|dddd, d. mmmm yyyy|hh:mm:ss
1040|it-IT|15|€|8|,|.|3|135|/|dddd d mmmm yyyy|hh:mm:ss
1041|ja-JP|16|¥|0|.|,|3|531|/|yyyy"年"m"月"d"日"dddd|h:mm:ss
1042|ko-KR|17|₩|0|.|,|3|520|. |yyyy"년 "mmmm d"일 "dddd|AM/PM h:mm:ss
1043|nl-NL|18|€|9|,|.|3|135|-|dddd d mmmm yyyy|hh:mm:ss
1044|nb-NO|19|kr|8|,|~|3|135|.|dddd d. mmmm yyyy|hh:mm:ss
1045|pl-PL|20|zł|8|,|~|3|035|.|dddd, d mmmm yyyy|hh:mm:ss
1046|pt-BR|21|R$|9|,|.|3|135|/|dddd, d" de "mmmm" de "yyyy|hh:mm:ss
1047|rm-CH|22|CHF|9|,|~|3|135|-|dddd", ils "d mmmm yyyy|hh:mm:ss
1048|ro-RO|23|RON|8|,|.|3|135|.|dddd, d mmmm yyyy|hh:mm:ss
1049|ru-RU|24|₽|8|,|~|3|135|.|dddd, d mmmm yyyy" г."|hh:mm:ss
1050|hr-HR|25|€|8|,|.|3|135|. |dddd, d. mmmm yyyy.|hh:mm:ss
1051|sk-SK|26|€|8|,|~|3|025|. |dddd d. mmmm yyyy|h:mm:ss
1052|sq-AL|27|Lekë|8|,|~|3|025|.|dddd, d mmmm yyyy|h:mm:ss AM/PM
1053|sv-SE|28|kr|8|,|~|3|531|-|dddd d mmmm yyyy|hh:mm:ss
1054|th-TH|29|฿|0|.|,|3|025|/|dddd"ที่ "d mmmm yyyy|hh:mm:ss
1055|tr-TR|30|₺|0|,|.|3|035|.|d mmmm yyyy dddd|hh:mm:ss
1056|ur-PK|31|Rs|9|.|,|3|025|/|dddd"، "d mmmm"، "yyyy|h:mm:ss AM/PM
1057|id-ID|32|Rp|9|,|.|3|135|/|dddd, dd mmmm yyyy|hh.mm.ss
1058|uk-UA|33|₴|8|,|~|3|135|.|dddd, d mmmm yyyy" р."|hh:mm:ss
1059|be-BY|34|Br|8|,|~|3|035|.|dddd, d mmmm yyyy" г."|hh:mm:ss
1060|sl-SI|35|€|8|,|.|3|025|. |dddd, d. mmmm yyyy|hh:mm:ss
1061|et-EE|36|€|8|,|~|3|135|.|dddd, d. mmmm yyyy|hh:mm:ss
1062|lv-LV|37|€|8|,|~|3|135|.|dddd, yyyy". gada "d. mmmm|hh:mm:ss
1063|lt-LT|38|€|8|,|~|3|531|-|yyyy" m. "mmmm d" d., "dddd|hh:mm:ss
1064|tg-Cyrl-TJ|39|сом.|8|,|~|3|135|/|dddd, dd mmmm yyyy|hh:mm:ss
1065|fa-IR|40|ریال|9|.|,|3|520|/|dddd d mmmm yyyy|h:mm:ss
1066|vi-VN|41|₫|8|,|.|3|025|/|dddd, d mmmm, yyyy|hh:mm:ss
1067|hy-AM|42|֏|8|,|~|3|135|.|yyyy" թ. "mmmm d, dddd|hh:mm:ss
1068|az-Latn-AZ|43|₼|8|,|.|3|135|.|d mmmm yyyy, dddd|hh:mm:ss
1069|eu-ES|44|€|8|,|.|3|520|/|yyyy"(e)ko "mmmm"ren "d"(a), "dddd|hh:mm:ss
1070|hsb-DE|45|€|8|,|.|3|025|.|dddd, d. mmmm yyyy|h:mm:ss
1071|mk-MK|46|ден.|8|,|.|3|025|.|dddd, d mmmm yyyy" г."|hh:mm:ss
1072|st-ZA|47|R|9|.|,|3|531|-|yyyy mmmm d, dddd|hh:mm:ss
1073|ts-ZA|48|R|9|,|~|3|531|/|dddd, dd mmmm yyyy|hh:mm:ss
1074|tn-ZA|49|R|9|.|'|3|531|-|yyyy mmmm d, dddd|hh:mm:ss
1075|ve-ZA|48|R|9|,|~|3|531|/|dddd, dd mmmm yyyy|hh:mm:ss
1076|xh-ZA|50|R|9|.|~|3|205|/|dddd, mmmm d, yyyy|hh:mm:ss
1077|zu-ZA|51|R|9|.|,|3|205|/|dddd, mmmm d, yyyy|hh:mm:ss
1078|af-ZA|52|R|9|,|~|3|531|-|dddd dd mmmm yyyy|hh:mm:ss
1079|ka-GE|53|₾|8|,|~|3|135|.|dddd, dd mmmm, yyyy|hh:mm:ss
1080|fo-FO|54|kr|8|,|.|3|135|.|dddd, d. mmmm yyyy|hh:mm:ss
1081|hi-IN|55|₹|0|.|,|3,2|025|/|dddd, d mmmm yyyy|h:mm:ss AM/PM
1082|mt-MT|56|€|0|.|,|3|135|/|dddd, d" ta’ "mmmm yyyy|hh:mm:ss
1083|se-NO|57|kr|8|,|~|3|531|-|yyyy mmmm d, dddd|hh:mm:ss
1085|yi-001|58|€|9|.|,|3|135|/|dddd, d"טן "mmmm yyyy|hh:mm:ss
1086|ms-MY|59|RM|9|.|,|3|035|/|dddd, d mmmm yyyy|h:mm:ss AM/PM
1087|kk-KZ|60|₸|8|,|~|3|135|.|yyyy" ж. "d mmmm, dddd|hh:mm:ss
1088|ky-KG|61|сом|8|,|~|3|025|/|yyyy"-ж., "d-mmmm, dddd|hh:mm:ss
1089|sw-KE|62|Ksh|9|.|,|3|135|/|dddd, d mmmm yyyy|hh:mm:ss
1090|tk-TM|63|TMT|8|,|~|3|135|.|d mmmm yyyy dddd|hh:mm:ss
1091|uz-Latn-UZ|64|soʻm|8|,|~|3|135|/|dddd, d-mmmm, yyyy|hh:mm:ss
1092|tt-RU|65|₽|8|,|~|3|135|.|d mmmm, yyyy" ел, "dddd|h:mm:ss
1093|bn-IN|66|₹|0|.|,|3,2|025|/|dddd, d mmmm, yyyy|h:mm:ss AM/PM
1094|pa-IN|67|₹|0|.|,|3,2|025|/|dddd, d mmmm yyyy|h:mm:ss AM/PM
1095|gu-IN|68|₹|0|.|,|3,2|025|/|dddd, d mmmm, yyyy|hh:mm:ss AM/PM
1096|or-IN|69|₹|0|.|,|3,2|205|/|dddd, mmmm d, yyyy|h:mm:ss AM/PM
1097|ta-IN|70|₹|0|.|,|3,2|025|/|dddd, d mmmm, yyyy|h:mm:ss AM/PM
1098|te-IN|71|₹|0|.|,|3,2|135|-|d, mmmm yyyy, dddd|h:mm:ss AM/PM
1099|kn-IN|72|₹|0|.|,|3|025|/|dddd, mmmm d, yyyy|hh:mm:ss AM/PM
1100|ml-IN|73|₹|0|.|,|3,2|025|/|yyyy mmmm d, dddd|h:mm:ss AM/PM
1101|as-IN|74|₹|9|.|,|3,2|025|-|dddd, d mmmm, yyyy|AM/PM h.mm.ss
1102|mr-IN|75|₹|0|.|,|3,2|025|/|dddd, d mmmm, yyyy|h:mm:ss AM/PM
1103|sa-IN|76|₹|0|.|,|3,2|025|/|dddd, d mmmm yyyy|h:mm:ss AM/PM
1104|mn-MN|77|₮|9|.|,|3|531|.|yyyy" оны "mmmm"ын "d, dddd" гараг"|hh:mm:ss
1105|bo-CN|78|¥|9|.|,|3|531|-|yyyy mmmm"འི་ཚེས་"d, dddd|hh:mm:ss
1106|cy-GB|79|£|0|.|,|3|135|/|dddd, d mmmm yyyy|hh:mm:ss
1107|km-KH|80|៛|5|.|,|3|025|/|dddd d mmmm yyyy|h:mm:ss AM/PM
1108|lo-LA|81|₭|0|,|.|3|025|/|dddd, d mmmm yyyy|h:mm:ss
1109|my-MM|82|K|8|.|,|3|025|/|yyyy mmmm d dddd|h:mm:ss
1110|gl-ES|83|€|8|,|.|3|135|/|dddd, d" de "mmmm" de "yyyy|hh:mm:ss
1111|kok-IN|84|₹|0|.|,|3,2|025|-|dddd d mmmm yyyy|AM/PM h:mm:ss
1112|mni-IN|85|₹|9|.|,|3|025|/|mmmm d, yyyy, dddd|h:mm:ss AM/PM
1113|sd-Deva-IN|86|₹|9|.|,|3|205|/|dddd, mmmm d, yyyy|h:mm:ss AM/PM
1114|syr-SY|87|ل.س.|9|.|,|3|035|-|dddd"، "d" ܒ"mmmm yyyy|h:mm:ss AM/PM
1115|si-LK|88|රු.|9|.|,|3|531|-|yyyy mmmm d, dddd|hh.mm.ss
1116|chr-Cher-US|89|$|0|.|,|3|205|/|dddd, mmmm d, yyyy|h:mm:ss AM/PM
1117|iu-Cans-CA|90|$|0|.|,|3|531|-|dddd, mmmm d, yyyy|h:mm:ss AM/PM
1118|am-ET|91|ብር|9|.|,|3|135|/|dddd d mmmm yyyy|h:mm:ss AM/PM
1119|tzm-MA|92|MAD|8|,|~|3|135|/|dddd, d mmmm yyyy|hh:mm:ss
1120|ks-Arab-IN|93|₹|0|.|،|3|205|/|dddd, mmmm d, yyyy|h:mm:ss AM/PM
1121|ne-NP|94|नेरू|9|.|,|3,2|520|/|yyyy mmmm d, dddd|hh:mm:ss
1122|fy-NL|95|€|9|,|.|3|135|-|dddd d mmmm yyyy|hh:mm:ss
1123|ps-AF|96|؋|9|,|.|3|520|/|dddd" د "yyyy" د "mmmm d|h:mm:ss
1124|fil-PH|97|₱|0|.|,|3|205|/|dddd, mmmm d, yyyy|h:mm:ss AM/PM
1125|dv-MV|8|MVR|9|.|,|3|205|/|dddd, mmmm d, yyyy|h:mm:ss AM/PM
1126|bin-NG|48|₦|0|.|,|3|135|/|dddd, d mmmm yyyy|hh:mm:ss
1127|ff-NG|98|NGN|8|,|~|3|025|/|dddd d mmmm yyyy|hh:mm:ss
1128|ha-Latn-NG|99|₦|9|.|,|3|025|/|dddd d mmmm, yyyy|hh:mm:ss
1129|ibb-NG|48|₦|0|.|,|3|135|/|dddd, d mmmm yyyy|hh:mm:ss
1130|yo-NG|100|₦|0|.|,|3|025|/|dddd, d mmmm yyyy|h:mm:ss
1131|qu-BO|101|Bs|9|,|.|3|025|/|dddd, d mmmm, yyyy|h:mm:ss AM/PM
1132|nso-ZA|102|R|9|.|,|3|531|-|yyyy mmmm d, dddd|hh:mm:ss
1133|ba-RU|103|RUB|8|.|~|3|135|.|d mmmm, dddd, yyyy" й."|hh:mm:ss
1134|lb-LU|104|€|8|,|.|3|135|.|dddd, d. mmmm yyyy|hh:mm:ss
1135|kl-GL|105|kr.|9|,|.|3|531|-|yyyy mmmm d, dddd|hh.mm.ss
1136|ig-NG|106|₦|0|.|,|3|025|/|dddd, d mmmm yyyy|hh:mm:ss
1137|kr-NG|48|₦|0|.|,|3|135|/|dddd, d mmmm yyyy|hh:mm:ss
1138|om-ET|107|Br|9|.|,|3|205|/|dddd, mmmm d, yyyy|h:mm:ss AM/PM
1139|ti-ET|108|Br|9|.|,|3|205|/|dddd"፣ "d mmmm yyyy|h:mm:ss AM/PM
1140|gn-PY|8|PYG|9|.|,|3|205|/|dddd, mmmm d, yyyy|h:mm:ss AM/PM
1141|haw-US|109|$|0|.|,|3|035|/|dddd, d mmmm yyyy|h:mm:ss AM/PM
1142|la-VA|15|€|8|,|.|3|135|/|dddd d mmmm yyyy|hh:mm:ss
1143|so-SO|110|S|9|.|,|3|135|/|dddd, mmmm d, yyyy|h:mm:ss AM/PM
1144|ii-CN|111|¥|9|.|,|3|531|-|yyyy mmmm d, dddd|hh:mm:ss
1145|pap-CW|8|Cg.|9|.|,|3|205|/|dddd, mmmm d, yyyy|h:mm:ss AM/PM
1146|arn-CL|112|$|0|,|.|3|135|-|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
1148|moh-CA|90|$|0|.|,|3|531|-|dddd, mmmm d, yyyy|h:mm:ss AM/PM
1150|br-FR|113|€|8|,|~|3|135|/|dddd d mmmm yyyy|hh:mm:ss
1152|ug-CN|114|¥|0|.|,|3|531|-|yyyy d-mmmm"، "dddd|hh:mm:ss
1153|mi-NZ|115|$|9|.|,|3|135|-|dddd, d mmmm yyyy|h:mm:ss AM/PM
1154|oc-FR|116|€|5|,|~|3|531|-|yyyy mmmm d, dddd|hh:mm:ss
1155|co-FR|11|€|8|,|~|3|135|/|dddd d mmmm yyyy|hh:mm:ss
1156|gsw-FR|117|€|8|.|'|3|135|.|dddd, d. mmmm yyyy|hh:mm:ss
1157|sah-RU|118|₽|8|,|~|3|520|/|yyyy" сыл "mmmm d" күнэ, "dddd|hh:mm:ss
1158|quc-GT|9|Q|9|.|,|3|035|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
1159|rw-RW|119|RF|9|,|.|3|531|-|yyyy mmmm d, dddd|hh:mm:ss
1160|wo-SN|120|F~CFA|9|,|.|3|135|-|dddd, d mmmm, yyyy|hh:mm:ss
1164|fa-AF|121|؋|9|.|,|3|520|/|dddd d mmmm yyyy|h:mm:ss
1169|gd-GB|122|£|0|.|,|3|135|/|dddd, d"mh "mmmm yyyy|hh:mm:ss
2049|ar-IQ|123|د.ع.|8|.|,|3|025|/|dddd"، "d mmmm yyyy|h:mm:ss AM/PM
2052|zh-CN|124|¥|0|.|,|3|520|/|yyyy"年"m"月"d"日"dddd|hh:mm:ss
2055|de-CH|6|CHF|9|.|'|3|135|.|dddd, d. mmmm yyyy|hh:mm:ss
2057|en-GB|48|£|0|.|,|3|135|/|dddd, d mmmm yyyy|hh:mm:ss
2058|es-MX|125|$|0|.|,|3|135|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
2060|fr-BE|11|€|8|,|~|3|035|/|dddd d mmmm yyyy|hh:mm:ss
2064|it-CH|15|CHF|9|.|'|3|135|.|dddd, d mmmm yyyy|hh:mm:ss
2067|nl-BE|18|€|9|,|.|3|035|/|dddd d mmmm yyyy|hh:mm:ss
2068|nn-NO|126|kr|8|,|~|3|135|.|dddd d. mmmm yyyy|hh:mm:ss
2070|pt-PT|127|€|8|,|~|3|135|/|dddd, d" de "mmmm" de "yyyy|hh:mm:ss
2072|ro-MD|128|L|8|,|.|3|135|.|dddd, d mmmm yyyy|hh:mm:ss
2073|ru-MD|24|L|8|,|~|3|135|.|dddd, d mmmm yyyy" г."|hh:mm:ss
2074|sr-Latn-RS|129|RSD|8|,|.|3|025|. |dddd, d. mmmm yyyy.|hh:mm:ss
2077|sv-FI|28|€|8|,|~|3|025|.|dddd d mmmm yyyy|h.mm.ss
2092|az-Cyrl-AZ|130|₼|8|,|.|3|135|.|d mmmm yyyy, dddd|hh:mm:ss
2094|dsb-DE|131|€|8|,|.|3|025|.|dddd, d. mmmm yyyy|h:mm:ss
2098|tn-BW|49|P|9|.|'|3|531|-|yyyy mmmm d, dddd|hh:mm:ss
2107|se-SE|57|kr|8|,|~|3|531|-|yyyy mmmm d, dddd|hh:mm:ss
2108|ga-IE|132|€|0|.|,|3|025|/|dddd d mmmm yyyy|hh:mm:ss
2110|ms-BN|59|$|9|,|.|3|035|/|dd mmmm yyyy|h:mm:ss AM/PM
2115|uz-Cyrl-UZ|133|сўм|8|,|~|3|135|/|dddd, dd mmmm, yyyy|hh:mm:ss
2117|bn-BD|134|৳|5|.|,|3,2|025|/|dddd, d mmmm, yyyy|h:mm:ss AM/PM
2118|pa-Arab-PK|135|ر|9|.|,|3|135|/|dddd, dd mmmm yyyy|h:mm:ss AM/PM
2128|mn-Mong-CN|77|CN¥|9|.|,|3|531|.|yyyy" оны "mmmm"ын "d, dddd" гараг"|hh:mm:ss
2137|sd-Arab-PK|136|Rs|9|.|,|3|531|-|dddd, mmmm d, yyyy|h:mm:ss AM/PM
2141|iu-Latn-CA|90|$|0|.|,|3|531|-|dddd, mmmm d, yyyy|h:mm:ss AM/PM
2143|tzm-Latn-DZ|92|DZD|8|,|~|3|135|/|dddd, d mmmm yyyy|hh:mm:ss
2144|ks-Deva-IN|137|₹|9|.|,|3|025|/|dddd, d mmmm yyyy|AM/PM h:mm:ss
2145|ne-IN|94|₹|9|.|,|3,2|520|/|yyyy mmmm d, dddd|h:mm:ss AM/PM
2151|ff-Latn-SN|98|F~CFA|8|,|~|3|025|/|dddd d mmmm yyyy|hh:mm:ss
2155|qu-EC|101|$|9|.|,|3|025|/|dddd, d mmmm, yyyy|h:mm:ss AM/PM
2163|ti-ER|108|Nfk|9|.|,|3|205|/|dddd"፣ "d mmmm yyyy|h:mm:ss AM/PM
3073|ar-EG|0|ج.م.|8|.|,|3|025|/|dddd"، "d mmmm yyyy|h:mm:ss AM/PM
3076|zh-HK|3|HK$|0|.|,|3|025|/|yyyy"年"m"月"d"日"dddd|AM/PMh:mm:ss
3079|de-AT|138|€|9|,|~|3|135|.|dddd, d. mmmm yyyy|hh:mm:ss
3081|en-AU|48|$|0|.|,|3|025|/|dddd, d mmmm yyyy|h:mm:ss AM/PM
3082|es-ES|9|€|8|,|.|3|025|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss
3084|fr-CA|139|$|8|,|~|3|531|-|dddd d mmmm yyyy|hh" h "mm" min "ss" s"
3098|sr-Cyrl-RS|140|RSD|8|,|.|3|025|. |dddd, d. mmmm yyyy.|hh:mm:ss
3131|se-FI|141|€|8|,|~|3|135|.|dddd d mmmm yyyy|hh:mm:ss
3152|dz-BT|142|Nu.|9|.|,|3,2|531|-|dddd", སྤྱི་ལོ་"yyyy mmmm" ཚེས་"dd|"ཆུ་ཚོད་"h:mm:ss AM/PM
3179|qu-PE|101|S/|9|.|,|3|025|/|dddd, d mmmm, yyyy|h:mm:ss AM/PM
4097|ar-LY|0|د.ل.|8|,|.|3|025|/|dddd"، "d mmmm yyyy|h:mm:ss AM/PM
4100|zh-SG|143|$|0|.|,|3|135|/|yyyy"年"m"月"d"日"dddd|AM/PMh:mm:ss
4103|de-LU|6|€|8|,|.|3|135|.|dddd, d. mmmm yyyy|hh:mm:ss
4105|en-CA|90|$|0|.|,|3|531|-|dddd, mmmm d, yyyy|h:mm:ss AM/PM
4106|es-GT|9|Q|9|.|,|3|035|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
4108|fr-CH|11|CHF|8|,|'|3|135|.|dddd, d mmmm yyyy|hh:mm:ss
4122|hr-BA|25|KM|8|,|.|3|025|. |dddd, d. mmmm yyyy.|hh:mm:ss
4155|smj-NO|19|kr|8|,|~|3|135|.|dddd d. mmmm yyyy|hh:mm:ss
4191|tzm-Tfng-MA|92|MAD|8|,|~|3|135|/|dddd, d mmmm yyyy|hh:mm:ss
5121|ar-DZ|144|د.ج.|8|,|.|3|025|/|dddd"، "d mmmm yyyy|h:mm:ss AM/PM
5124|zh-MO|3|MOP$|0|.|,|3|025|/|yyyy"年"m"月"d"日"dddd|AM/PMh:mm:ss
5127|de-LI|6|CHF|9|.|'|3|135|.|dddd, d. mmmm yyyy|hh:mm:ss
5129|en-NZ|48|$|0|.|,|3|135|/|dddd, d mmmm yyyy|h:mm:ss AM/PM
5130|es-CR|9|₡|0|,|~|3|025|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
5132|fr-LU|11|€|8|,|.|3|135|/|dddd d mmmm yyyy|hh:mm:ss
5146|bs-Latn-BA|145|KM|8|,|.|3|025|. |dddd, d. mmmm yyyy.|hh:mm:ss
5179|smj-SE|28|kr|8|,|~|3|531|-|dddd d mmmm yyyy|hh:mm:ss
6145|ar-MA|146|د.م.|8|,|.|3|025|/|dddd"، "d mmmm yyyy|hh:mm:ss
6153|en-IE|48|€|0|.|,|3|135|/|dddd d mmmm yyyy|hh:mm:ss
6154|es-PA|9|B/.|9|.|,|3|315|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
6156|fr-MC|11|€|8|,|~|3|135|/|dddd d mmmm yyyy|hh:mm:ss
6170|sr-Latn-BA|147|KM|8|,|.|3|025|. |dddd, d. mmmm yyyy.|hh:mm:ss
6203|sma-NO|19|kr|8|,|~|3|135|.|dddd d. mmmm yyyy|hh:mm:ss
7169|ar-TN|144|د.ت.|8|,|.|3|025|/|dddd"، "d mmmm yyyy|h:mm:ss AM/PM
7177|en-ZA|48|R|9|,|~|3|531|/|dddd, dd mmmm yyyy|hh:mm:ss
7178|es-DO|9|RD$|0|.|,|3|025|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
7180|fr-029|11|XCD|8|,|~|3|135|/|dddd d mmmm yyyy|hh:mm:ss
7194|sr-Cyrl-BA|148|КМ|8|,|.|3|025|. |dddd, d. mmmm yyyy.|hh:mm:ss
7227|sma-SE|28|kr|8|,|~|3|531|-|dddd d mmmm yyyy|hh:mm:ss
8193|ar-OM|0|ر.ع.|8|.|,|3|025|/|dddd"، "d mmmm yyyy|h:mm:ss AM/PM
8201|en-JM|48|$|0|.|,|3|135|/|dddd, d mmmm yyyy|h:mm:ss AM/PM
8202|es-VE|112|Bs.S|9|,|.|3|025|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
8204|fr-RE|11|€|8|,|~|3|135|/|dddd d mmmm yyyy|hh:mm:ss
8218|bs-Cyrl-BA|149|КМ|8|,|.|3|025|.|dddd, dd. mmmm yyyy.|hh:mm:ss
8251|sms-FI|10|€|8|,|~|3|025|.|dddd d. mmmm yyyy|h.mm.ss
9217|ar-YE|0|ر.ي.|8|.|,|3|025|/|dddd"، "d mmmm yyyy|h:mm:ss AM/PM
9225|en-029|8|EC$|0|.|,|3|205|/|dddd, mmmm d, yyyy|h:mm:ss AM/PM
9226|es-CO|112|$|9|,|.|3|035|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
9228|fr-CD|11|FC|8|,|~|3|135|/|dddd d mmmm yyyy|hh:mm:ss
9242|sr-Latn-RS|129|RSD|8|,|.|3|025|. |dddd, d. mmmm yyyy.|hh:mm:ss
9275|smn-FI|150|€|8|,|~|3|025|.|dddd, mmmm d. yyyy|h.mm.ss
10241|ar-SY|123|ل.س.|8|.|,|3|025|/|dddd"، "d mmmm yyyy|h:mm:ss AM/PM
10249|en-BZ|48|$|0|.|,|3|135|/|dddd, dd mmmm yyyy|hh:mm:ss
10250|es-PE|151|S/|9|.|,|3|035|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
10252|fr-SN|11|F~CFA|8|,|~|3|135|/|dddd d mmmm yyyy|hh:mm:ss
10266|sr-Cyrl-RS|140|RSD|8|,|.|3|025|. |dddd, d. mmmm yyyy.|hh:mm:ss
11265|ar-JO|123|د.أ.|8|.|,|3|025|/|dddd"، "d mmmm yyyy|h:mm:ss AM/PM
11273|en-TT|48|$|0|.|,|3|135|/|dddd, d mmmm yyyy|h:mm:ss AM/PM
11274|es-AR|9|$|9|,|.|3|025|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
11276|fr-CM|11|FCFA|8|,|~|3|135|/|dddd d mmmm yyyy|hh:mm:ss
12289|ar-LB|123|ل.ل.|8|,|.|3|025|/|dddd"، "d mmmm yyyy|h:mm:ss AM/PM
12297|en-ZW|48|US$|0|.|,|3|025|/|dddd, dd mmmm yyyy|hh:mm:ss
12298|es-EC|9|$|0|,|.|3|025|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
12300|fr-CI|11|F~CFA|8|,|~|3|135|/|dddd d mmmm yyyy|hh:mm:ss
13313|ar-KW|0|د.ك.|8|.|,|3|025|/|dddd"، "d mmmm yyyy|h:mm:ss AM/PM
13321|en-PH|8|₱|0|.|,|3|205|/|dddd, mmmm d, yyyy|h:mm:ss AM/PM
13322|es-CL|112|$|0|,|.|3|135|-|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
13324|fr-ML|11|F~CFA|8|,|~|3|135|/|dddd d mmmm yyyy|hh:mm:ss
14337|ar-AE|0|د.إ.|8|.|,|3|025|/|dddd"، "d mmmm yyyy|h:mm:ss AM/PM
14345|en-ID|48|Rp|9|,|.|3|135|/|dddd, d mmmm yyyy|hh.mm.ss
14346|es-UY|151|$|9|,|.|3|025|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
14348|fr-MA|152|MAD|8|,|.|3|135|/|dddd d mmmm yyyy|hh:mm:ss
15361|ar-BH|0|د.ب.|8|.|,|3|025|/|dddd"، "d mmmm yyyy|h:mm:ss AM/PM
15369|en-HK|48|HK$|0|.|,|3|025|/|dddd, d mmmm yyyy|h:mm:ss AM/PM
15370|es-PY|112|Gs.|9|,|.|3|025|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
15372|fr-HT|11|G|8|,|~|3|135|/|dddd d mmmm yyyy|hh:mm:ss
16385|ar-QA|0|ر.ق.|8|.|,|3|025|/|dddd"، "d mmmm yyyy|h:mm:ss AM/PM
16393|en-IN|48|₹|0|.|,|3,2|135|/|dddd, d mmmm yyyy|h:mm:ss AM/PM
16394|es-BO|9|Bs|9|,|.|3|025|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
17417|en-MY|48|RM|9|.|,|3|135|/|dddd, d mmmm yyyy|h:mm:ss AM/PM
17418|es-SV|9|$|0|.|,|3|025|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
18441|en-SG|48|$|0|.|,|3|025|/|dddd, d mmmm yyyy|h:mm:ss AM/PM
18442|es-HN|9|L|9|.|,|3|025|/|dddd dd" de "mmmm" de "yyyy|h:mm:ss AM/PM
19466|es-NI|9|C$|0|.|,|3|025|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
20490|es-PR|9|$|0|.|,|3|315|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
21514|es-US|153|$|0|.|,|3|025|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
22538|es-419|153|USD|9|.|,|3|025|/|dddd, d" de "mmmm" de "yyyy|h:mm:ss AM/PM
64546|uk-UA|33|₴|8|,|~|3|135|.|dddd, d mmmm yyyy" р."|hh:mm:ss
64547|be-BY|34|Br|8|,|~|3|035|.|dddd, d mmmm yyyy" г."|hh:mm:ss
64551|lt-LT|38|€|8|,|~|3|531|-|yyyy" m. "mmmm d" d., "dddd|hh:mm:ss`
